// @vitest-environment node
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type TestServer, testServer } from '../testServer.ts'

/**
 * One server serves all tests; the reset before each keeps accounts and codes from leaking into
 * the next.
 */
let server: TestServer

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
beforeEach(() => server.door('POST /reset'))

/**
 * The version must equal the one in the server's settings, or each sign-in here ends in
 * tos_version_mismatch.
 */
const TERMS = { tos_accepted: true, tos_version: '1.5.0', is_over_18: true }
/**
 * Moves the server's clock, so no test really waits. Fractions work: 0.6 is 36,000 ms.
 */
const advance = (minutes: number) => server.door('POST /clock', { advance_ms: minutes * 60_000 })
const ask = (email: string) => server.call('POST /auth/email/request-otp', { email, locale: 'en' })
const verify = (email: string, code: string) =>
  server.call('POST /auth/email/verify-otp', { email, code, ...TERMS })
/**
 * Takes the first code listed. Once an authenticator is being set up or in use, that is the
 * authenticator's code and no longer an e-mailed one.
 */
const lastCode = async (user: string): Promise<string> =>
  (await server.door(`GET /codes?user=${user}`)).codes[0].code
/**
 * Six digits that surely differ from the right code, even if that happens to be 000000.
 */
const wrong = (code: string) => (code === '000000' ? '000001' : '000000')

async function signIn(email: string) {
  await ask(email)
  return verify(email, await lastCode(email))
}

test('an unknown address becomes a new account, a known one its own', async () => {
  // The capitals are deliberate: the server lowers the address before it looks for an account.
  const fresh = await signIn('Somebody@New.test')
  expect(fresh.body).toMatchObject({ email: 'somebody@new.test', has_profile: false })
  const { ids } = await server.door('POST /reset')
  expect((await signIn('guest@dev.test')).body).toMatchObject({ user_id: ids.guest, has_profile: true })
  // The code was just used by signIn. It is still listed, but a spent code answers like an expired
  // one.
  expect((await verify('guest@dev.test', await lastCode('guest'))).body.error).toBe('otp_expired')
})

test('wrong codes lock the address, the second time for longer', async () => {
  const email = 'guest@dev.test'
  // Each round is one lock: 15 minutes for the first, 60 for the second, so retry_after is 900 and
  // then 3600.
  for (const [tier, minutes] of [
    [1, 15],
    [2, 60],
  ] as const) {
    await ask(email)
    const code = await lastCode('guest')
    // Four wrong codes count down from 4 to 1; the fifth brings the lock.
    for (const attempts_left of [4, 3, 2, 1]) {
      expect((await verify(email, wrong(code))).body).toMatchObject({ error: 'otp_invalid', attempts_left })
    }
    const locked = await verify(email, wrong(code))
    expect(locked).toMatchObject({
      status: 429,
      body: { error: 'otp_locked', tier, retry_after: minutes * 60 },
    })
    // While locked, even the right code is refused, and so is asking for a new one.
    expect((await verify(email, code)).body.error).toBe('otp_locked')
    expect((await ask(email)).body.error).toBe('otp_locked')
    // Exactly the length of the lock is enough to end it. By then the code is also over ten
    // minutes old, so the next round has to ask again.
    await advance(minutes)
  }
  expect((await signIn(email)).status).toBe(200)
})

test('codes are limited: half a minute apart, five an hour', async () => {
  const answers = []
  for (let i = 0; i < 6; i++) {
    answers.push((await ask('a@b.test')).status)
    // This refused request is not recorded; otherwise the fifth one in the loop would already hit
    // the hourly limit.
    if (i === 0) expect((await ask('a@b.test')).body.error).toBe('otp_cooldown')
    // 36 seconds clear the 30-second gap. Requests fall at 0, 36, 72, 108 and 144 s, and the sixth
    // at 180 s is one too many.
    await advance(0.6)
  }
  expect(answers).toEqual([200, 200, 200, 200, 200, 429])
  // The clock goes from 216 s to 3696 s, more than an hour after the first requests, so there is
  // room again.
  await advance(58)
  expect((await ask('a@b.test')).status).toBe(200)
})

test('an authenticator: set up with a step-up, asked for at the next sign-in, its recovery codes once', async () => {
  const { token } = (await signIn('guest@dev.test')).body
  const begin = () => server.call('POST /users/me/mfa/totp/begin', {}, token)
  expect(await begin()).toMatchObject({ status: 403, body: { error: 'step_up_required' } })
  await server.call('POST /users/me/step-up/request', {}, token)
  // The step-up belongs to the session, so it has to be done with the same token that begin uses.
  await server.call('POST /users/me/step-up/verify', { code: await lastCode('guest') }, token)
  expect((await begin()).body.otpauth_url).toContain('otpauth://totp/')
  const confirmed = await server.call(
    'POST /users/me/mfa/totp/confirm',
    { code: await lastCode('guest') },
    token,
  )
  const [recovery] = confirmed.body.recovery_codes
  expect(recovery).toMatch(/^[A-Z0-9]{5}-[A-Z0-9]{5}$/)

  async function challenge(): Promise<string> {
    // A minute gets past the gap between sign-in codes. The first sign-in and the four challenges
    // use up all five codes of the hour, so a further challenge needs a larger jump of the clock.
    await advance(1)
    await ask('guest@dev.test')
    const { codes } = await server.door('GET /codes?user=guest')
    // Picked by kind, because the first code in the list is now the authenticator's.
    const code = codes.find((one: { kind: string }) => one.kind === 'sign_in').code
    const { body } = await verify('guest@dev.test', code)
    expect(body).toMatchObject({ mfa_required: true, method: 'totp', recovery_allowed: true })
    return body.mfa_token
  }
  const answer = (mfa_token: string, code: string) =>
    server.call('POST /auth/mfa/verify', { mfa_token, code })
  expect((await answer(await challenge(), await lastCode('guest'))).body.token).toBeTruthy()
  // Sent without its hyphen, the recovery code still works. The next line sends the same code with
  // the hyphen and finds it spent.
  expect((await answer(await challenge(), recovery.replace('-', ''))).body.token).toBeTruthy()
  expect((await answer(await challenge(), recovery)).body).toMatchObject({ error: 'mfa_invalid' })
  const late = await challenge()
  // Ten minutes is exactly the life of a challenge, and its last moment no longer counts.
  await advance(10)
  expect((await answer(late, await lastCode('guest'))).body.error).toBe('mfa_token_invalid')
})

test('a suspended account may appeal once', async () => {
  const { token } = await server.signIn('guest')
  // An empty object is a suspension without an end and without an appeal. It also ends the
  // session, hence the 401.
  await server.door('PATCH /users/guest', { suspended: {} })
  expect((await server.call('GET /legal/status', undefined, token)).status).toBe(401)
  const refused = await signIn('guest@dev.test')
  expect(refused).toMatchObject({ status: 403, body: { error: 'user_inactive', suspended: true } })
  // A suspended user gets no session, so the refusal itself carries a token that is good for the
  // appeal calls.
  const bearer = refused.body.appeal_token
  const details = 'It was not me, honestly.'
  expect((await server.call('POST /appeals', { details }, bearer)).body).toEqual({ status: 'open' })
  expect((await server.call('POST /appeals', { details }, bearer)).body.error).toBe('appeal_pending')
  // The suspension stays on the account; the approved appeal alone lets the user in.
  await server.door('PATCH /users/guest', { suspended: { appeal: { status: 'approved' } } })
  await advance(1)
  expect((await signIn('guest@dev.test')).status).toBe(200)
})

test('a deleted account is offered back for a week, then gone', async () => {
  const { token } = (await signIn('guest@dev.test')).body
  await server.call('POST /users/me/step-up/request', {}, token)
  await server.call('POST /users/me/step-up/verify', { code: await lastCode('guest') }, token)
  await server.call('DELETE /users/me', { confirm: 'DELETE_MY_ACCOUNT' }, token)
  // On day six the account still exists and the reply says when it goes. Signing in does not
  // cancel the deletion, as the check a day later shows.
  await advance(6 * 24 * 60)
  const back = (await signIn('guest@dev.test')).body
  expect(back.deletion_pending.scheduled_deletion_at).toBeTruthy()
  await advance(24 * 60)
  // The address is free again, so the same sign-in now makes a new account without a profile.
  expect((await signIn('guest@dev.test')).body).toMatchObject({ has_profile: false })
})

test('new terms close everything that changes something, until they are accepted', async () => {
  const { token } = await server.signIn('guest')
  await server.door('PATCH /users/guest', { terms_accepted: '1.4.0' })
  const send = () => server.call('PUT /user/privacy', { suggest_me: false }, token)
  expect((await server.call('GET /legal/status', undefined, token)).body).toEqual({
    accepted: false,
    reason: 'outdated',
  })
  // The same write is tried before and after accepting; reading works in between, although the
  // terms are outdated.
  expect((await send()).body.error).toBe('terms_acceptance_required')
  expect((await server.call('GET /user/privacy', undefined, token)).status).toBe(200)
  const answer = { terms_version: '1.5.0', terms_accepted: true, is_over_18: true }
  expect((await server.call('POST /legal/accept', answer, token)).body).toEqual({ accepted: true })
  expect((await send()).body.suggest_me).toBe(false)
})
