import { expect, test } from './test.ts'

test('a suggestion that was answered on another phone says so, and goes', async ({ openAs, server }) => {
  const [host, guest] = await Promise.all(['host', 'guest'].map(user => server.signIn(user)))
  const coffee = `/activities/${server.ids.coffee}`
  await server.call(`POST ${coffee}/suggest-change`, { destination: null }, guest!.token)
  const page = await openAs('host', '/activities')
  await expect(page.getByText('Pending suggestions')).toBeVisible()

  const { body } = await server.call('GET /activities/me', undefined, host!.token)
  const [{ id }] = body.suggestions_pending
  // else a list that happens to be read again now would take it away
  const broken = { on: 'GET /activities/me', user: 'host', times: 0, delay_ms: 1000, reply: { status: 500 } }
  await server.fault(broken)
  await server.call(`POST ${coffee}/suggestions/${id}/respond`, { action: 'reject' }, host!.token)
  await page.getByRole('button', { name: 'Approve' }).click()
  await expect(page.getByText('This suggestion was already handled.')).toBeVisible()
  await expect(page.getByText('Pending suggestions')).toBeHidden()
})
