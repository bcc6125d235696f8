import { expect, test } from './test.ts'

test('a link that nobody can read leads home, and not to a second set of tabs', async ({ startAs }) => {
  const phone = await startAs('guest')
  await phone.see('Nearby')
  for (const link of ['mevra://invite/mistyped', 'https://app.example/a/mistyped']) {
    phone.openLink('mevra:///settings/about')
    await phone.see('About the app')
    phone.openLink(link)
    await expect.poll(() => phone.texts()).not.toContain('About the app')
    expect(phone.texts().filter(text => text === 'Chats')).toHaveLength(1)
  }
})
