import { expect, test } from 'vitest'
import { defaultDestination } from './defaultDestination'

const TEXTS = { near: (place: string) => `Near ${place}`, area: 'Near the host' }
test.each<[string, string | null, boolean, string, number]>([
  ['everybody gets the town', 'Herzl, Rishon', false, 'Near Rishon', 32],
  ['friends get the street', 'Herzl, Rishon', true, 'Near Herzl, Rishon', 32.0013703],
  ['a label that ends too soon', 'Rishon,', false, 'Near Rishon,', 32],
  ['no label', null, false, 'Near the host', 32],
  ['a long one', '🙂'.repeat(100), false, `Near ${'🙂'.repeat(75)}`, 32],
])('where an activity leads without a choice: %s', (_, label, exact, name, lat) => {
  const destination = defaultDestination({ lat: 32.0013703, lng: 34.7327201 }, label, TEXTS, exact)
  expect([destination.name, destination.lat]).toEqual([name, lat])
})
