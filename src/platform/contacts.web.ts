import type { Contacts } from './contacts'
import { askGrant, lacks, settingsOf } from './hook'
import { once } from './once'

export const loadContacts = once<Contacts>(() => {
  if (lacks('contacts')) return null
  return {
    requestPermission: async () => askGrant('contacts', 'permission'),
    readAll: async () => settingsOf('contacts').people,
  }
})
