import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as groups from './api'
import { apiBaseUrl } from './baseUrl'
import { APP_VERSION } from './client'
import { invalidateRecentGets } from './recentGets'
import type { IntentDraft } from './records/activities'
import type { AppDetails } from './records/app'
import type { ProfileUpsert } from './records/profile'
import { reply, serve } from './scriptedServer'
import { onRegionBlocked } from './signals'
import { setAuthSession } from './tokens'
import type { activityUploads, chatUploads, profileUploads } from './uploads'

vi.mock('../platform/http', async original => ({ ...(await original<object>()), send: vi.fn() }))
vi.mock('../platform/log')

type Groups = Omit<
  typeof groups,
  'isMfaChallenge' | 'checkAppVersion' | 'checkRegion' | 'fetchPublicAppConfig' | 'track' | 'trackPermission'
>
type Uploads = keyof (typeof activityUploads & typeof chatUploads & typeof profileUploads)
type Arguments<Call> = Call extends (...args: infer Args) => unknown ? Args : never
/** Arguments, what goes to the server, and the body if there is one. No call may be left out. */
type Row<Call> = [args: Arguments<Call>, sent: string, body?: object]
type Rows = {
  [Group in keyof Groups]: { [Name in Exclude<keyof Groups[Group], Uploads>]: Row<Groups[Group][Name]> }
}

const consent = { tos_accepted: true, tos_version: '1.5.0', is_over_18: true }
const draft = { activity_type: 'coffee' } as IntentDraft
const profile = { display_name: 'Noa' } as ProfileUpsert
const details = { version: '1.0.0' } as AppDetails
const now = '2026-03-07T09:05:00.000Z'
const fix = { lat: 32.1, lng: 34.8, accuracy_m: 12, ble_token: 'b', ble_seen: [] }
const wish = { activity_type: 'coffee', duration: '1h', audience: 'public', lat: 32.1, lng: 34.8 } as const
const crash = { details, error: { message: 'no', fatal: true }, occurred_at: now } as const

const rows: Rows = {
  api: {
    requestEmailOtp: [['a@b.c', 'he'], 'POST /auth/email/request-otp', { email: 'a@b.c', locale: 'he' }],
    verifyEmailOtp: [
      ['a@b.c', '123456'],
      'POST /auth/email/verify-otp',
      { email: 'a@b.c', code: '123456', ...consent },
    ],
    googleNonce: [[], 'POST /auth/google/nonce'],
    signInWithGoogle: [['jwt'], 'POST /auth/google', { idToken: 'jwt', ...consent }],
    mfaVerify: [['m', '123456'], 'POST /auth/mfa/verify', { mfa_token: 'm', code: '123456' }],
    mfaResend: [['m'], 'POST /auth/mfa/resend', { mfa_token: 'm' }],
    registerPushToken: [['p'], 'POST /users/me/push-token', { push_token: 'p' }],
    deleteAccount: [[], 'DELETE /users/me', { confirm: 'DELETE_MY_ACCOUNT' }],
    cancelDeletion: [[], 'POST /users/me/deletion/cancel'],
    upsertProfile: [[profile], 'POST /profiles', profile],
    profileStats: [[], 'GET /profiles/me/stats'],
    ipLocation: [[], 'GET /users/me/ip-location'],
    lastArea: [[], 'GET /users/me/last-area'],
    seasonalSuggestions: [[32.1, 34.8, 'he'], 'GET /intents/seasonal-suggestions?lat=32.1&lng=34.8&lang=he'],
    nearbyIntents: [
      [
        {
          lat: 32.1,
          lng: 34.8,
          origin: 'device',
          radius_m: 20_000,
          day_from: now,
          day_to: now,
          friends_only: true,
        },
      ],
      'GET /intents/nearby?lat=32.1&lng=34.8&origin=device&radius_m=20000' +
        '&day_from=2026-03-07T09%3A05%3A00.000Z&day_to=2026-03-07T09%3A05%3A00.000Z&friends_only=true',
    ],
    createIntent: [[draft], 'POST /intents', draft],
    getIntent: [['a'], 'GET /intents/a'],
    deleteIntent: [['a'], 'DELETE /intents/a'],
    myHostOffers: [[], 'GET /intents/host-offers/mine'],
    respondHostOffer: [['a', false], 'POST /intents/a/host/offer/respond', { accept: false }],
    leaveAsHost: [['a'], 'POST /intents/a/host/leave'],
  },
  securityApi: {
    mfaStatus: [[], 'GET /users/me/mfa'],
    mfaBegin: [[], 'POST /users/me/mfa/totp/begin', {}],
    mfaConfirm: [['1'], 'POST /users/me/mfa/totp/confirm', { code: '1' }],
    mfaDisable: [['1'], 'POST /users/me/mfa/totp/disable', { code: '1' }],
    mfaRecoveryCodes: [['1'], 'POST /users/me/mfa/recovery-codes', { code: '1' }],
    sessions: [[], 'GET /users/me/sessions'],
    revokeSession: [['s'], 'DELETE /users/me/sessions/s'],
    revokeAllSessions: [[], 'POST /users/me/sessions/revoke-all', {}],
    requestStepUp: [[], 'POST /users/me/step-up/request', {}],
    verifyStepUp: [['1'], 'POST /users/me/step-up/verify', { code: '1' }],
  },
  appealsApi: {
    status: [['appeal'], 'GET /appeals/me'],
    submit: [['appeal', 'I did not'], 'POST /appeals', { details: 'I did not' }],
  },
  reportsApi: {
    report: [
      ['u', { reason: 'other', block: true }],
      'POST /users/u/report',
      { reason: 'other', block: true },
    ],
  },
  legalApi: {
    status: [[], 'GET /legal/status'],
    accept: [
      [{ terms: true, over18: true }],
      'POST /legal/accept',
      { terms_version: '1.5.0', terms_accepted: true, is_over_18: true },
    ],
  },
  dataExportApi: {
    status: [[], 'GET /users/me/data-export'],
    request: [[], 'POST /users/me/data-export', {}],
    cancel: [[], 'DELETE /users/me/data-export'],
  },
  againApi: { get: [['a'], 'GET /intents/a/again'] },
  activityQrApi: {
    qr: [['a'], 'GET /intents/a/qr'],
    teaser: [['../x?y'], 'GET /share/..%2Fx%3Fy'],
    preview: [['a'], 'GET /intents/a/preview'],
    scan: [['c'], 'POST /activity-qr/scan', { code: 'c' }],
    shareEvent: [['a', 'qr'], 'POST /intents/a/share-events', { channel: 'qr' }],
  },
  matchApi: { match: [['a', 500], 'POST /intents/match', { intent_id: 'a', radius_m: 500, limit: 50 }] },
  joinApi: {
    list: [[], 'GET /join-requests'],
    joinPreview: [['a'], 'GET /intents/a/join-preview'],
    requestJoin: [['a', []], 'POST /intents/a/join', {}],
    joinWaitlist: [['a'], 'POST /intents/a/join', { waitlist: true }],
    leaveWaitlist: [['a'], 'DELETE /intents/a/waitlist'],
    waitlistStatus: [['a'], 'GET /intents/a/waitlist'],
    respond: [['a', 'r', 'accept'], 'POST /intents/a/respond', { request_id: 'r', action: 'accept' }],
    removeMember: [['a', 'u'], 'DELETE /intents/a/members/u'],
    leave: [['a'], 'POST /intents/a/leave', {}],
    messages: [['c', now], 'GET /chats/c/messages?before=2026-03-07T09%3A05%3A00.000Z'],
  },
  nominationsApi: {
    list: [[], 'GET /nominations'],
    nominate: [['a', 'u'], 'POST /intents/a/nominations', { friend_id: 'u' }],
    hostRespond: [['n', 'approve'], 'POST /nominations/n/host-respond', { action: 'approve' }],
    respond: [['n', 'decline'], 'POST /nominations/n/respond', { action: 'decline' }],
  },
  wishesApi: {
    mine: [[], 'GET /wishes'],
    create: [[wish], 'POST /wishes', wish],
    remove: [['coffee'], 'DELETE /wishes/coffee'],
    friends: [[], 'GET /wishes/friends'],
    demand: [[32.1, 34.8], 'GET /wishes/demand?lat=32.1&lng=34.8'],
  },
  meetupApi: {
    toRate: [[], 'GET /meetups/to-rate'],
    rate: [['a', 'u', 'positive'], 'POST /meetups/a/rate', { rated_user_id: 'u', rating: 'positive' }],
  },
  activitiesApi: {
    mine: [[], 'GET /activities/me'],
    previewReschedule: [
      ['a', { scheduled_at: null, ttl_minutes: 60 }],
      'POST /intents/a/reschedule/preview',
      { scheduled_at: null, ttl_minutes: 60 },
    ],
    edit: [['a', { destination: null }], 'PATCH /intents/a', { destination: null }],
    suggestChange: [['a', { destination: null }], 'POST /activities/a/suggest-change', { destination: null }],
    respondSuggestion: [
      ['a', 's', 'reject'],
      'POST /activities/a/suggestions/s/respond',
      { action: 'reject' },
    ],
    respondReschedule: [['a', 'accept'], 'POST /intents/a/reschedule/respond', { action: 'accept' }],
  },
  chatApi: {
    deleteChat: [['c', 'everyone'], 'DELETE /chats/c?scope=everyone'],
    settings: [['c'], 'GET /chats/c/settings'],
    updateSettings: [['c', '1_week'], 'PUT /chats/c/settings', { message_retention: '1_week' }],
    mute: [['c'], 'GET /chats/c/mute'],
    setMute: [['c', 'off'], 'PUT /chats/c/mute', { duration: 'off' }],
    hidden: [[], 'GET /chats/hidden'],
  },
  chatsApi: { unread: [[], 'GET /chats/unread'] },
  dmApi: {
    list: [[], 'GET /dms'],
    open: [['u'], 'POST /dms', { friend_id: 'u' }],
  },
  messageApi: {
    edit: [['m', 'Hi'], 'PUT /messages/m', { body: 'Hi' }],
    remove: [['m', 'me'], 'DELETE /messages/m?scope=me'],
  },
  friendsApi: {
    groups: [[], 'GET /friends/groups'],
    createGroup: [['Hikers', ['u']], 'POST /friends/groups', { name: 'Hikers', member_ids: ['u'] }],
    addGroupMember: [['g', 'u'], 'POST /friends/groups/g/members', { friend_id: 'u' }],
    removeGroupMember: [['g', 'u'], 'DELETE /friends/groups/g/members/u'],
    deleteGroup: [['g'], 'DELETE /friends/groups/g'],
    shareGroup: [['g'], 'POST /friends/groups/g/share', { confirm: 'MAKE_GROUP_INTERNAL' }],
    adoptGroup: [['g'], 'POST /friends/groups/g/adopt'],
    list: [[], 'GET /friends'],
    requests: [[], 'GET /friends/requests'],
    signal: [['u'], 'POST /friends/u/signal'],
    unsignal: [['u'], 'DELETE /friends/u/signal'],
    decline: [['u'], 'POST /friends/u/decline'],
    remove: [['u'], 'DELETE /friends/u'],
    block: [['u'], 'POST /friends/u/block'],
    unblock: [['u'], 'DELETE /friends/u/block'],
    blocked: [[], 'GET /friends/blocked'],
    card: [['u'], 'GET /friends/u/card'],
    status: [[['a', 'b']], 'GET /friends/status?ids=a%2Cb'],
    qr: [[], 'GET /friends/qr'],
    scanQr: [['c'], 'POST /friends/qr/scan', { code: 'c' }],
    nearby: [[fix], 'POST /friends/nearby', fix],
    nearbyTap: [['u'], 'POST /friends/nearby/u/tap', {}],
    nearbyLeave: [[], 'DELETE /friends/nearby'],
    phone: [[], 'GET /friends/phone'],
    verifyPhone: [['jwt'], 'POST /friends/phone', { id_token: 'jwt' }],
    contactSuggestions: [[], 'GET /friends/contact-suggestions'],
    deleteContacts: [[], 'DELETE /friends/contacts'],
    dismissSuggestion: [['u'], 'POST /friends/suggestions/u/dismiss'],
    undoDismiss: [['u'], 'DELETE /friends/suggestions/u/dismiss'],
    peopleYouMayKnow: [[], 'GET /friends/people-you-may-know'],
  },
  handshakeApi: {
    bump: [[{ ...fix, peak_g: 2 }], 'POST /handshake/bump', { ...fix, peak_g: 2 }],
    get: [['h'], 'GET /handshake/h'],
    confirm: [['h', '42'], 'POST /handshake/h/confirm', { pin: '42' }],
    cancel: [['h'], 'POST /handshake/h/cancel', {}],
    commit: [['h'], 'POST /handshake/h/commit', {}],
  },
  contactsApi: {
    sync: [
      [{ phone_hashes: ['a'], email_hashes: [] }],
      'POST /contacts/sync',
      { phone_hashes: ['a'], email_hashes: [] },
    ],
  },
  profileApi: {
    me: [[], 'GET /profiles/me'],
    update: [[{ phone: null }], 'PATCH /profiles/me', { phone: null }],
    children: [[], 'GET /profiles/me/children'],
    saveChildren: [[[{ age: 4 }]], 'PUT /profiles/me/children', { children: [{ age: 4 }] }],
    interests: [[], 'GET /profiles/me/interests?kind=activity'],
    suggestions: [['topic_love', 'he'], 'GET /profiles/me/suggestions?kind=topic_love&lang=he'],
    saveInterests: [
      [[{ label: 'Jazz', activity_type: null }], 'topic_avoid'],
      'PUT /profiles/me/interests',
      { kind: 'topic_avoid', interests: [{ label: 'Jazz', activity_type: null }] },
    ],
    useGoogleAvatar: [[], 'POST /profiles/me/avatar/google'],
    deleteAvatar: [[], 'DELETE /profiles/me/avatar'],
  },
  placesApi: {
    search: [['Café', 'en', 'IL'], 'GET /places/search?q=Caf%C3%A9&lang=en&country=IL'],
    zone: [[32.1, 34.8], 'GET /places/zone?lat=32.1&lng=34.8'],
    reverse: [[32.1, 34.8, 'he'], 'GET /places/reverse?lat=32.1&lng=34.8&lang=he'],
    pois: [
      ['34.7,32.0,34.8,32.1', 'cafe,food', 'en'],
      'GET /places/pois?bbox=34.7%2C32.0%2C34.8%2C32.1&categories=cafe%2Cfood&lang=en',
    ],
  },
  routesApi: {
    route: [
      ['a', { lat: 32.1, lng: 34.8 }, 'walking'],
      'GET /routes/route?intent_id=a&from_lat=32.1&from_lng=34.8&mode=walking',
    ],
    modes: [['a'], 'GET /routes/modes?intent_id=a'],
    setMode: [['a', 'cycling'], 'PUT /routes/modes', { intent_id: 'a', mode: 'cycling' }],
  },
  notificationsApi: {
    get: [[], 'GET /user/notifications'],
    update: [[{ weekly_prompt: true }], 'PUT /user/notifications', { weekly_prompt: true }],
  },
  privacyApi: {
    get: [[], 'GET /user/privacy'],
    update: [[{ suggest_me: false }], 'PUT /user/privacy', { suggest_me: false }],
  },
  appConfigApi: { me: [[], 'GET /users/me/app-config'] },
  holidayApi: { current: [['he', 'IL'], 'GET /app/holiday?lang=he&region=IL'] },
  broadcastsApi: { active: [['fr', null], 'GET /broadcasts/active?lang=en'] },
  supportApi: {
    sendAppReport: [[{ message: '  ', details }], 'POST /support/app-report', { details }],
    requestReview: [
      [{ intent_id: 'a', message: ' Why? ', details }],
      'POST /support/review-request',
      { intent_id: 'a', message: 'Why?', details },
    ],
    reviewRequestStatus: [['a'], 'GET /support/review-request/a'],
    sendCrashReport: [[crash], 'POST /support/crash-report', crash],
  },
  feedbackApi: {
    sendIdea: [['More maps'], 'POST /feedback/ideas', { body: 'More maps' }],
    cardDismissed: [['coffee'], 'POST /feedback/card-dismissed', { activity_type: 'coffee' }],
  },
}

beforeEach(() => {
  invalidateRecentGets()
  setAuthSession({ userId: 'noa', token: 'session', refreshToken: null, expiresAt: Date.now() + 3_600_000 })
})
afterEach(() => setAuthSession(null))

const ANONYMOUS = /^\w+ \/(auth|share)\//
const withPrefix = (sent: string) => sent.replace(' ', ` ${apiBaseUrl()}/api/v1`)

type AnyCall = (...args: unknown[]) => Promise<unknown>
const members = new Map(Object.entries(groups as object as Record<string, Record<string, AnyCall>>))
const anyRows = rows as object as Record<string, Record<string, Row<AnyCall>>>

test.each(Object.entries(anyRows))('%s sends what the server expects', async (group, calls) => {
  const requests = serve(() => reply(200, {}))
  for (const [name, [args, sent, body]] of Object.entries(calls)) {
    await members.get(group)![name]!(...args)
    const { method, url, headers, body: text } = requests.pop()!
    const bearer = group === 'appealsApi' ? 'appeal' : 'session'
    expect([name, `${method} ${url}`, headers.Authorization, text && JSON.parse(text as string)]).toEqual([
      name,
      withPrefix(sent),
      ANONYMOUS.test(sent) ? undefined : `Bearer ${bearer}`,
      body,
    ])
  }
})

test('only what is asked for goes into a request to join', async () => {
  const requests = serve(() => reply(200, {}))
  await groups.joinApi.requestJoin('a', ['b'], 'walking')
  expect(requests[0]!.body).toBe('{"replace_conflict_ids":["b"],"travel_mode":"walking"}')
})

// Past the shared client

const json = { Accept: 'application/json' }

test('calls on behalf of nobody tell the server no more than they must', async () => {
  const requests = serve(() => reply(200, { update_required: true, min_supported: '2.0.0' }))
  expect(await groups.checkAppVersion()).toEqual({ update_required: true, min_supported: '2.0.0' })
  await groups.fetchPublicAppConfig()
  await groups.checkRegion()
  groups.trackPermission('camera', false)
  expect(requests.map(({ method, url, headers }) => [`${method} ${url}`, headers])).toEqual([
    [withPrefix(`GET /app/version?version=${APP_VERSION}`), json],
    [withPrefix('GET /app/config'), { ...json, 'X-App-Version': APP_VERSION }],
    [withPrefix('GET /geo/status'), { ...json, 'X-App-Version': APP_VERSION }],
    [withPrefix('POST /telemetry'), { 'Content-Type': 'application/json' }],
  ])
  expect(requests[3]!.body).toBe('{"event":"permission.camera.denied"}')
})

test.each([
  ['no reply', () => Promise.reject(new Error('down'))],
  ['a refusal', () => reply(500, { update_required: true })],
  ['a page of something else', () => ({ ...reply(200), text: '<html>' })],
])('they know nothing after %s', async (_, answer) => {
  serve(answer)
  expect(
    await Promise.all([groups.checkAppVersion(), groups.fetchPublicAppConfig(), groups.checkRegion()]),
  ).toEqual([null, null, null])
})

test('a region that is not served is told to the app', async () => {
  const blocked = vi.fn()
  const stop = onRegionBlocked(blocked)
  serve(() => reply(451, { error: 'REGION_NOT_SUPPORTED', country: 'FR' }))
  expect(await groups.checkRegion()).toEqual({ country: 'FR' })
  expect(blocked).toHaveBeenCalledWith({ country: 'FR' })
  stop()
})
