/**
 * Supplies interface text as a nested tree, mixing Maltese with English, where the path of keys
 * identifies each string. Names in double braces are slots to fill, so they must survive
 * translation unchanged: '{{count}}/{{max}}' with 3 and 5 reads "3/5". The legal texts are arrays,
 * so position sets section order, and the numbers are typed into the titles. Inserting or
 * renumbering a section also means updating references in the prose, such as the privacy text's
 * pointer to section 10 of the terms. Limits quoted in messages, like 5 to 500 characters, are
 * plain text and don't follow changes to enforced values.
 */
export const mt = {
  onboarding: {
    signOutOther: 'Sign out / use another account',
    underage: {
      title: 'Mevrando is for people 18 and over',
      body: "Based on the birth date entered, you can't use Mevrando yet. The date wasn't saved. You can sign out and delete the account.",
      deleteAndLeave: 'Sign out and delete the account',
    },
  },
  tabs: {
    nearby: 'Fil-qrib',
    create: 'Irrid…',
    profile: 'Profil',
    friends: 'Chats',
    activities: 'Attivitajiet',
    buddies: 'Ħbieb',
    menu: 'Menu u profil',
  },
  nearby: {
    communityBadge: 'Inizjattiva tal-komunità',
    volunteerBadge: 'Volontarjat',
    filters: {
      radiusM: '{{value}} m',
      radiusKm: '{{value}} km',
    },
    range: {
      km: '{{value}} km',
      m: '{{value}} m',
    },
    why: {
      link: 'Why am I seeing this?',
      interest: 'Matches your interests ({{tags}})',
      soon: 'Starts soon',
      near: 'Close to you ({{distance}})',
      filters: 'In the range and category you chose. Offers are ordered by match, start time and distance, and your past ratings nudge it a little',
    },
  },
  create: {
    sizePlus: '5+',
    day: {
      dated: '{{weekday}} {{date}}',
    },
  },
  profile: {
    settings: 'Settings',
  },
  settings: {
    title: 'Settings',
  },
  languages: {
    he: 'עברית',
    en: 'English',
  },
  activities: {
    coffee: 'Kafé',
    walk: 'Mixja',
    running: 'Ġiri',
    sports: 'Sport',
    food: 'Ikel',
    study: 'Studju',
    beach: 'Bajja',
    games: 'Logħob',
    beer: 'Birra',
    dancing: 'Żfin / salsa',
    hike: 'Passeġġata fl-għoljiet',
    community: 'Inizjattiva tal-komunità',
    volunteer: 'Volontarjat',
    hot_chocolate: 'Ċikkulata sħuna',
    concert: 'Kunċert',
    gaming: 'Gaming',
    festival: 'Festival',
    happening: 'Avveniment',
    camping: 'Kampeġġ',
  },
  errors: {
    requester_unavailable: 'The person who asked can’t be added any more.',
    idea_too_short: 'Write a little more: at least 5 characters.',
    idea_too_long: 'The idea is too long: up to 500 characters.',
    idea_limit_reached: "You've sent 3 ideas today. Thank you! Try again tomorrow.",
    destination_zone_ack_required: 'This destination needs a safety confirmation. Clear it and pick it again to see the warning.',
  },
  activeIntent: {
    badgeLive: 'Live',
  },
  group: {
    more: '+{{count}}',
  },
  ideas: {
    items: {
      coffee: 'Kafé',
      hot_chocolate: 'Ċikkulata sħuna',
      beer: 'Birra',
      running: 'Ġiri',
      hike: 'Passeġġata fl-għoljiet',
      study: 'Studju',
      community: 'Inizjattiva tal-komunità',
      volunteer: 'Volontarjat',
      concert: 'Kunċert',
      gaming: 'Gaming',
      festival: 'Festival',
      happening: 'Avveniment',
      camping: 'Kampeġġ',
    },
    withCount: '{{label}} ({{count}})',
  },
  notificationSettings: {
    hours: {
      selectorA11y: '{{name}}: {{value}}',
    },
  },
  signal: {
    friends: 'Ħbieb',
  },
  activitiesTab: {
    title: 'Attivitajiet',
    startsAt: '{{day}} {{time}}',
    count: '{{count}}/{{max}}',
  },
  activityErrors: {
    range: '{{day}} {{start}}–{{end}}',
  },
  suggest: {
    time: '{{old}} → {{new}}',
    destination: '{{old}} → {{new}}',
  },
  legal: {
    terms: {
      sections: [
        {
          title: '1. About Mevrando and these terms',
          body: 'Mevrando helps adults find people nearby who want to do the same thing, now or in the next few days, and meet them. These terms are the agreement between you and the team that runs Mevrando ("we"). • The service is open in Israel. If you connect from another country, the app tells you that it isn\'t available there. • By ticking the consent boxes and continuing, you accept these terms and the Privacy Policy. If you don\'t agree to them, please don\'t use Mevrando.',
        },
        {
          title: '2. Who may use Mevrando',
          body: "Mevrando is for people aged 18 and over. You declare your age when you sign in, and we check it against your date of birth when you set up your profile. • If the date of birth you enter shows that you're under 18, you can't use Mevrando, and the date isn't saved. • If we find out that an account belongs to someone under 18, we close it.",
        },
        {
          title: '3. Your account',
          body: "Your account is personal. You sign in with Google or with a code that we email you, and a few simple things keep the account safe: • Enter details that are true and your own. People decide by them whether to meet you. Gender and date of birth can't be changed after sign-up; to correct them, contact the support team. • Never give anyone a sign-in code or a recovery code, not even someone who claims to work for us. • If you see a device that you don't recognise in Settings → Devices & sign-ins, sign it out and let us know.",
        },
        {
          title: '4. Activities and meetups',
          body: "You can open an activity of your own or ask to join someone else's. The meetup itself is yours: we only help you find each other. • Whoever opens an activity is its host. The host decides who joins, may change the time and place, and may remove a member. • Describe an activity as it really is. Groups of five or more, community initiatives and volunteering are published only after our team has approved them. • Open or join only what you mean to come to. If your plans change, leave or cancel in the app, so that nobody is left waiting. • Age ranges, and activities intended for women or for men, go by what people entered in their profiles. We can't promise that it's true.",
        },
        {
          title: '5. Community guidelines',
          body: "Mevrando works only when people can trust one another. So you may not: • harass, threaten, humiliate or follow anyone, or press someone to meet you or to go on talking; • incite against a person or a group, or organize others against them; • open or promote an activity that is meant to cause harm or that breaks the law; • publish offensive, sexual or misleading content, or spam; • pretend to be someone else, use a fake profile or fake your location; • pass on other people's details, pictures or messages without their consent, or break into, overload or copy data from the service.",
        },
        {
          title: '6. What you publish',
          body: "What you write, photograph and record stays yours. You allow us to store it, process it and show it to the people it's meant for, only as far as running Mevrando requires. • Publish only what you have the right to publish, and ask before you share a picture that shows someone else. • We may check content, by software and by our team, hold it until it's approved, and remove it if it breaks these terms.",
        },
        {
          title: '7. Chats and friends',
          body: "Every activity has a chat for its host and its accepted members, which closes 12 hours after the activity ends. Friends can also write to each other directly. • You can edit a message for 15 minutes and delete it for everyone for an hour. By then others may already have read or saved it. • Disappearing messages and screenshot notices help, but they don't guarantee anything. Don't send what must never be passed on.",
        },
        {
          title: '8. Your safety and your destination',
          body: 'Whom you meet, where you go and when you leave is your choice, and you make it at your own risk. We don\'t check anyone\'s identity, background or intentions; the "Verified user" badge only says that a phone number was confirmed. • Meet in a public, well-lit place, tell someone you trust whom you\'re meeting, where and when, and travel there and back on your own. • You may leave at any moment, without explaining. In immediate danger call the police (100 in Israel), and report the person in the app afterwards. • Destinations are chosen by users. We don\'t check whether a place is safe, open or legal to enter, and showing it on the map doesn\'t recommend it. • For destinations in Areas A, B and C the app shows a warning. Its data may be incomplete or out of date: your route, the decision to go and compliance with the law are your sole responsibility. • Shared rides and shared costs are a matter between the people who agree on them. We provide no transport, no insurance and no payments.',
        },
        {
          title: '8.1 Navigation apps',
          body: "From a meetup you can open the way to the destination in a separate app, Waze or Google Maps. Mevrando itself doesn't provide navigation. • Set the route before you start driving. While you drive, use the phone hands-free only, as the law requires. Traffic laws and road signs always come first. • Routes and travel times are the navigation app's estimates and may be wrong. Places are entered by users: make sure that the place is safe and that you may enter it, and stay off private or closed property. • The navigation app has its own terms and privacy policy. We pass it the destination's coordinates and how you're travelling, and nothing about who you are. • Mevrando is neither affiliated with these apps nor endorsed by them, and isn't responsible for how they work or for what happens on the way.",
        },
        {
          title: '9. Reports and blocks',
          body: "You can report or block a person from their card, from a chat or from your friends list. • Our team reviews every report. The person you report is never told who reported them. • If you report someone while you're in a live meetup together, they're removed from it and our team is alerted. A report doesn't replace a call to the police. • People aren't told that you blocked them. You won't see each other's activities, invitations or messages, and any friendship ends. You can unblock them later, but the friendship doesn't come back by itself.",
        },
        {
          title: '10. Suspension and appeals',
          body: "If someone breaks these terms, we may remove content, decline to publish an activity, warn them or suspend their account, for a time or for good, depending on how serious it is. • A suspended account is signed out everywhere and can't be used until the suspension ends. • Think that your suspension is a mistake? Sign in as usual: the screen that appears lets you write an appeal, and our answer will appear there too. • If an activity of yours wasn't published, you can ask for another review within 30 days, from the notice that told you so. • Appeals and requests for another review are decided by people on our team, not by software alone.",
        },
        {
          title: '11. Services of others',
          body: 'Maps, routes, place search, weather and the approximate location of an IP address come from outside services. They\'re listed in Settings → About the app, under "Data sources". • Their information may be inaccurate, out of date or missing. Don\'t rely on it alone where your safety depends on it. • When you sign in with Google or open another app from Mevrando, that company\'s own terms apply as well.',
        },
        {
          title: '12. Notifications and emails',
          body: "We notify you about what concerns you: requests, messages, changes to your activities. You choose what you get, and when, in Settings → Notification settings. • Emails with codes or about your account's security are part of the service and can't be switched off. • A notification can arrive late or not at all, so check the app before you set out.",
        },
        {
          title: '13. Your information',
          body: 'The Privacy Policy says what we know about you, why, and who sees it. Please read it: you accept it together with these terms. • Your live location is shown only to the members of your meetup, and contacts that you choose to search are kept only as hashes, a kind of one-way code. • You can ask for a copy of your data once a day in Settings → Download my data.',
        },
        {
          title: '14. Deleting your account',
          body: "You can leave whenever you like, in Settings → Delete account. What happens then: • You're signed out on all devices right away, and your activities are removed from search. • After 7 days the account is permanently deleted, with your profile and photo, activities, join requests, chats and messages. If you sign in before then, you can cancel the deletion. • After those 7 days the account can't be restored. If you'd like a copy of your data, ask for it first.",
        },
        {
          title: '15. The service itself',
          body: "We work to keep Mevrando running well, but we can't promise that it will always be available, free of faults or right for every purpose. • We may add, change or remove features, and set limits, such as how many activities you can have in a day. • Now and then you'll need to update the app to go on using it.",
        },
        {
          title: '16. Responsibility',
          body: "We bring people together, but we aren't a party to what they arrange. As far as the law allows, we aren't responsible for what users say or do, for what happens at a meetup or on the way to it, or for outside services. • You're responsible for what you do through Mevrando, and for harm that you cause others by breaking these terms. • Nothing here takes away a right that the law doesn't let you give up, or a responsibility that the law doesn't let us exclude.",
        },
        {
          title: '17. Changes to these terms',
          body: 'This is version 1.5.0 of the terms, dated 1 December 2026. • When the terms change, we ask you in the app to read and accept the new version before you go on using Mevrando. • Until a new version takes effect, the current one applies.',
        },
        {
          title: '18. Law and contact',
          body: 'These terms are governed by the laws of the State of Israel, and disputes belong before the competent courts in Israel. • If one part of the terms turns out to be invalid, the rest stays in force. • Have a question, a problem or a complaint? Write to the support team in Settings → About the app. Most things can be settled with a simple message.',
        },
      ],
    },
    privacy: {
      sections: [
        {
          title: '1. In short',
          body: "This policy says what Mevrando knows about you, why, and who else gets to see it. The main points: • Strangers never see your exact location. Your live location is shown only to the members of your meetup. • Your contacts' phone numbers and email addresses leave your phone only as hashes (scrambled codes), and their names never do. • We don't sell your information, and there's no advertising in the app. • In Settings you can get a copy of your data, choose what others see and delete your account. • You can still bring a deleted account back for 7 days. After that it's gone for good.",
        },
        {
          title: '2. Who we are and what this covers',
          body: '"We" are the team that runs Mevrando and decides how your information is used. We follow Israeli law, above all the Protection of Privacy Law, 5741-1981. • This policy covers the app, its servers and its web pages, but not other apps and services that you open from it. • No law obliges you to give us information. Without an email address, a name, a date of birth and a gender, though, we can\'t open an account for you. • Everything else is up to you. If you leave it out, only the features that need it won\'t work.',
        },
        {
          title: '3. What you tell us',
          body: "We keep what you enter when you sign up, fill in your profile and write to us: • your email address and, if you sign in with Google, the name and photo that your Google account offers for your profile; • your display name, date of birth and gender and, if you add them, a last name, phone number, family status and photo; • your children's ages, if you add them to find family activities, but never their names; • what you like to do, the topics you love to talk about and the ones you'd rather avoid; • your confirmation that you're 18 or older, and which version of our documents you accepted; • what you send our team: reports, appeals, ideas and requests for help.",
        },
        {
          title: '4. What the app uses along the way',
          body: "Some features need more than your profile. Sections 4.1 to 4.8 go through them one by one. This holds for all of them: • Your phone asks for your permission before the app can reach your location, contacts, camera, photos, microphone or Bluetooth. • You can say no and still use the rest of the app, or change your mind later in your phone's settings. • We also keep a record of what you do here: activities you open, join or hide, what you ask to be told about, ratings, friends and friend groups.",
        },
        {
          title: '4.1 Your location',
          body: "Your location shows you what's happening nearby and how far away it is, and helps the members of a meetup find one another. Who gets to see it: • When you look for activities, your position goes to our server, which remembers your last area. Other users don't get it. • A public activity shows the destination you chose or, without one, an approximate place near you. People also see about how far away you were when you published it. • A friends-only activity without a destination shows your exact location at the time you published it, to the people who can see that activity. • On the live map, only the members of your meetup see where you are: at the earliest 30 minutes before it starts, and only while the map is open on your screen. • The members also see that you've arrived, and when. • When you ask to be told about a matching activity, friends may see what you feel like doing, but never where you are. • The app doesn't follow your location in the background. • If your location is off, we use an approximate area: the one that your IP address points to, or the last one we know.",
        },
        {
          title: '4.2 Your contacts',
          body: "The app searches your contacts for friends only when you ask it to, and only once you've verified your phone number. This is how it works: • It takes only phone numbers and email addresses from your address book. Names never leave your phone. • Each number and address is turned into a hash on your phone, a code that isn't meant to be turned back. Only the hashes are sent, over an encrypted connection. • Our server keeps each hash only in encrypted form. That way we can also suggest friends who join later, and people that you and your friends may know. • People who have your number or email address in their own contacts can find you in the same way. • Nobody gets to see your list, not even you, and we share it with no third party. • Every new search replaces the list. You can delete it at any time where you search your contacts, and it's deleted with your account.",
        },
        {
          title: '4.3 Bluetooth and motion',
          body: "Bluetooth tells the app which phones are right next to yours. You use it to add friends nearby and, if you switch it on, to confirm that you met. • Your phone sends out a random code, new each time, that doesn't tell anyone who you are. • The codes that your phone picks up, and how strong they are, go to our server, which works out who is close to whom. • When you add friends by bumping phones or over Bluetooth, the app also uses your precise location, and for a bump the motion sensor.",
        },
        {
          title: '4.4 Camera and photos',
          body: "The app uses the camera and your photos when you take or pick a picture or a video, and the camera when you scan a QR code. • We receive only the pictures and videos that you choose to send. The rest of your gallery stays on your phone. • When you scan a QR code, only the code itself is sent to us, not the picture. • Other users see your profile photo. A cover photo is seen by whoever can see the activity, and a picture in a chat by the chat's members. • Pictures and videos are checked before others see them, as section 7 explains.",
        },
        {
          title: '4.5 Microphone and dictation',
          body: "The app listens only while you record a voice message or a video, or dictate a text. • Your phone's own speech service turns speech into text. It may send the sound to its provider, often Google, under that provider's terms. • With a voice message we receive the recording and its text. We need the text to check the message like a written one. • When you dictate, we receive only the text that you go on to save or send, never the sound.",
        },
        {
          title: '4.6 Chats',
          body: "Our server keeps your messages so that they reach everyone in the chat. They travel encrypted, but our systems can read them in order to check them (section 7). • An activity's chat is open to the host and the accepted members, a direct chat to the two friends in it. • The others see that their messages have reached you and that you've read them. You can turn read receipts off in Settings → Privacy; then you don't see other people's either. • You can set how long new messages are kept, from 1 minute to no limit, or delete the whole chat for everyone. In a group, only the host can. • Where the phone reports it, the chat shows that a member took a screenshot. • You can delete a message for yourself at any time, and your own messages for everyone within an hour. • What others saved, copied or photographed is out of our reach.",
        },
        {
          title: '4.7 Notifications',
          body: "To send you notifications, we keep a code that tells the notification service which device is yours. • The text of a notification, such as a name and the start of a message, passes through that service, which is run by Google and others. • In Settings → Notification settings you choose what you're notified about and when you'd like some quiet. • When you sign out, we delete the code from our server.",
        },
        {
          title: '4.8 Technical information',
          body: "To keep the service running and your account safe, we also receive: • your device's model and system, the app's version, your language and your time zone; • a random number that stands for this installation of the app; • your IP address, and the approximate city and country that it points to; • when and on which devices you signed in, which you can see in Settings → Devices & sign-ins; • after a crash, a technical report of what went wrong and on which screen; • simple counts, such as how many people finish signing up, sent without your name or account.",
        },
        {
          title: '5. What we use it for',
          body: "We use your information only to run Mevrando, improve it and keep people safe: • to show you activities that are open to you and suit you, going by place, time and your profile; • to pass on requests, messages and changes, and to make meetups work; • to send you the notifications and suggestions that you've left switched on; • to spot abuse, fake accounts and break-ins, and to handle reports and appeals; • to answer you, fix faults and do what the law requires of us.",
        },
        {
          title: '6. What other users see',
          body: "Other users see your display name, your photo and whether your phone number is verified. Beyond that: • They see how you take part: how many friends you have, how many activities you've hosted, how many people came, how often you've shared an activity, and whether you're usually on time. • Whoever can see an activity also sees who's in it. A friend group that you make internal is seen by its members. • Friends see when you're online or were last online. You can turn this off in Settings → Privacy. • If you allow it, friends see that today is your birthday, but never the date or your age. • Whoever has the link to a public activity sees what it is, when it starts and how many places are left, even without an account. • Other users never see your email address, phone number, date of birth, gender, family status, children or the topics you avoid. • We tell nobody how you rated them, that you blocked them or that it was you who reported them.",
        },
        {
          title: '7. Checks, reports and our team',
          body: "To keep people safe, software checks profiles, activities, messages, pictures and the text of voice messages when you send them. • It looks for offensive words, dangerous or forbidden content, and passwords or keys that you may have pasted by mistake. • What it finds may be refused, or held until someone on our team has looked at it. • If something you write suggests that you're having a very hard time, the app offers you support lines. Other users aren't told. • When a report is made, our team may look at the profile, activity and messages that it concerns. • We keep reports and internal safety scores that help us recognise abuse. No other user sees them. • If you disagree with a decision, you can ask our team to look again, as section 10 of the Terms of Service explains.",
        },
        {
          title: '8. Outside services',
          body: "Some things we don't do ourselves. These services get only what they need for their part: • Map: OpenFreeMap, or Google Maps on some phones. Your phone loads the map directly, so the service sees your IP address and the area you're looking at. • Routes: OSRM gets a rounded starting position and the place you're heading for, but not who you are. • Place search: Photon gets the text you type. To name a place on the map, it or your phone's own address service gets rounded coordinates. • Weather: Open-Meteo gets the area that the forecast is for, but not who you are. • Location by IP address: we work out the approximate city and country with data from DB-IP. • Google: signing in with Google, delivering notifications and verifying a phone number by SMS. • Companies that host our servers and send our emails handle information for us, and only on our instructions. • Some of these services work outside Israel, so information may be processed there too, under the conditions that Israeli law sets.",
        },
        {
          title: '8.1 Apps you open from Mevrando',
          body: "When you navigate to a meetup or share an activity, you move on to another app with a privacy policy of its own. • Waze or Google Maps gets the destination's coordinates and how you're travelling, and nothing about who you are. • The app you share with gets the invitation: the activity's link, title and time, and how many places are left. • We note that an activity was shared and in what way, but not with whom.",
        },
        {
          title: '9. When we pass information on',
          body: "We never sell your information. Apart from what sections 6 to 8.1 describe, we pass it on only: • when a law, a court or an authority with the power to do so requires it; • when it's needed to protect someone from serious harm; • if someone else takes over running Mevrando, who must then keep to this policy.",
        },
        {
          title: '10. How we protect it',
          body: "No service can promise perfect security, but we take these steps: • Everything between the app and our server is encrypted on the way. • Your sign-in is kept in your phone's secure storage. When you sign out, the app removes your account's data from the phone. • On a new device, and before steps such as deleting your account, we ask for a code that we email you. • You can add an authenticator app and an app lock. Your fingerprint and face never reach us. • Only people who need it for their work on Mevrando may look at your information.",
        },
        {
          title: '11. How long we keep it',
          body: "We keep information only for as long as we need it for what this policy describes. In particular: • Your profile, friends and activities: until you remove them or delete your account. • Messages: until the time set in the chat is up, they're deleted, or your account is deleted. An activity's chat closes to new messages 12 hours after the activity ends. • Your position on the live map: it disappears within about two minutes after you stop sharing it. Your last area is replaced whenever we get a new one. • Hashed contacts: until your next search, until you delete them or until you delete your account. • The password for a copy of your data: 7 days. • A deleted account: 7 days, in which you can still change your mind. • After that we keep only what the law requires, or what we need to deal with a report or a legal claim.",
        },
        {
          title: '12. What you can choose',
          body: "Much of this is in your own hands: • Settings → Privacy: whether you're suggested to others, and whether they see when you're online, that you've read a message and when it's your birthday. • Settings → Notification settings: what we notify you about, and when. • Settings → Devices & sign-ins: where you're signed in, and signing out other devices. • Your profile: adding, correcting and removing details. Gender and date of birth are corrected by the support team. • Your phone's settings: the permissions that you gave the app.",
        },
        {
          title: '13. Your rights and a copy of your data',
          body: "You have the right to see the information that we hold about you, and to have it corrected or deleted if it's wrong. • You can ask for a copy once a day in Settings → Download my data. We send it only to your account's email address, as an encrypted file, and the password appears only in the app. • It holds your profile, your activities, friends and friend groups, the messages you sent, ratings you gave, reports you filed, your settings and your consent records. • Other people's messages, reports about you and internal safety scores are left out, to protect other people. • For anything that you can't do yourself, write to the support team in Settings → About the app. • If our answer doesn't satisfy you, you can turn to the Privacy Protection Authority in Israel.",
        },
        {
          title: '14. Deleting your account',
          body: "You can delete your account at any time in Settings → Delete account. • You're signed out on all devices right away, and your activities are removed from search. • If you sign in again within 7 days, you can cancel the deletion. • After 7 days we permanently delete your profile and photo, activities, join requests, chats and messages, and your uploaded contacts. • After that the account can't be restored, so ask for a copy of your data first if you'd like one.",
        },
        {
          title: '15. People under 18',
          body: "Mevrando is only for people aged 18 and over, and we don't knowingly keep information about younger users. • If a date of birth shows that someone is under 18, we don't save it, and they can delete the account on the spot. • If you think that someone under 18 is using Mevrando, please report their profile. We'll close the account and delete its information.",
        },
        {
          title: '16. Changes and contact',
          body: 'This is version 1.5.0 of the policy, dated 1 December 2026. • When it changes, we ask you in the app to read and accept the new version before you go on using Mevrando. • Until a new version takes effect, the current one applies. • For questions about your privacy, write to the support team in Settings → About the app.',
        },
      ],
    },
  },
  participantCard: {
    friends: 'Ħbieb',
  },
  headerMenu: {
    profile: 'Profil',
    settings: 'Settings',
  },
  profilePhone: {
    placeholder: '052-1234567',
  },
  handshake: {
    phase_session: '',
    phase_countdown: '',
    phase_committing: '',
    phase_done: '',
  },
  appInfo: {
    ipAttribution: 'IP Geolocation by DB-IP',
  },
  wishes: {
    chipCount: '{{activity}} ({{count}})',
    audience_friends: 'Ħbieb',
  },
  mapFilters: {
    food: 'Ikel',
  },
}
