import { hasNative } from './native'
import { once, type Permission } from './once'
import { askInTurn } from './question'

export interface Contact {
  name: string | null
  phones: { number?: string; digits?: string }[]
  emails: { email?: string }[]
}
export interface Contacts {
  requestPermission(): Promise<Permission>
  readAll(): Promise<Contact[]>
}

export const loadContacts = once<Contacts>(() => {
  if (!hasNative('ExpoContactsNext')) return null
  const C = require('expo-contacts') as typeof import('expo-contacts')
  return {
    async requestPermission() {
      const { granted, canAskAgain } = await askInTurn(C.requestPermissionsAsync)
      return { granted, canAskAgain }
    },
    async readAll() {
      const fields = [C.ContactField.FULL_NAME, C.ContactField.PHONES, C.ContactField.EMAILS] as const
      const people = await C.Contact.getAllDetails(fields)
      return people.map(({ fullName, phones, emails }) => ({
        name: fullName ?? null,
        phones: (phones ?? []).map(({ number }) => ({ number })),
        emails: (emails ?? []).map(({ address }) => ({ email: address })),
      }))
    },
  }
})
