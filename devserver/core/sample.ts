import type { Seed } from './door'

/** Where the app looks when it knows no position. */
export const FALLBACK = { lat: 32.0013703, lng: 34.7327201 }

/** Whom and what a developer finds in a fresh server. */
export const sample: Seed = {
  users: [
    {
      key: 'host',
      profile: { display_name: 'Noa', last_name: 'Levi', gender: 'female', birth_date: '1995-04-12' },
    },
    {
      key: 'guest',
      profile: { display_name: 'Daniel', last_name: 'Cohen', gender: 'male', birth_date: '1993-09-30' },
    },
    { key: 'stranger', profile: { display_name: 'Maya', gender: 'female', birth_date: '1998-01-21' } },
    { key: 'newcomer', profile: null },
  ],
  friends: [['host', 'guest']],
  activities: [
    {
      key: 'coffee',
      host: 'host',
      start_minutes: 45,
      members: ['guest'],
      draft: { activity_type: 'coffee', description: 'A quiet hour by the sea.', max_participants: 4 },
    },
    {
      key: 'hike',
      host: 'host',
      start_minutes: 24 * 60,
      draft: {
        activity_type: 'hike',
        destination: { name: 'Lake Park', lat: 31.9859, lng: 34.7592 },
        ttl_minutes: 180,
      },
    },
    {
      key: 'games',
      host: 'stranger',
      start_minutes: 120,
      draft: { activity_type: 'games', description: 'I bring the board, you bring the snacks.' },
    },
    {
      key: 'volleyball',
      host: 'stranger',
      start_minutes: 26 * 60,
      draft: {
        activity_type: 'custom',
        custom_title: 'Beach volleyball',
        destination: { name: 'Beach Courts', lat: 32.0047, lng: 34.7352 },
      },
    },
  ],
  chats: [
    {
      room: 'coffee',
      messages: [
        { from: 'host', body: 'Hi! I keep a table by the window.', minutes_ago: 12 },
        { from: 'guest', body: 'Great, see you there', minutes_ago: 9 },
        { from: 'host', body: 'I wear a red scarf 🙂', minutes_ago: 3 },
      ],
    },
  ],
}

export const WHO = {
  host: 'has activities of her own, and is a friend of guest',
  guest: 'has joined one of them',
  stranger: 'knows nobody yet',
  newcomer: 'has no profile yet',
}
