import { expect, test } from './test.ts'

const VIEW = { zoom: 14.2, bearing: 9, pitch: 0, bounds: [34.73, 31.99, 34.76, 32.01] }

test('a map is asked nothing before it is there, and then moves instead of jumping', async ({ startAs }) => {
  const phone = await startAs('guest')
  await phone.press(/^Map locked/)
  await phone.see('Map active')
  await phone.press('3D view')
  await phone.press('About this map')
  expect(phone.asked('MLRNMapViewModule')).toEqual([]) // any question would end the app

  await expect.poll(() => phone.viewTells('MLRNMapView', 'topRegionDidChange', VIEW)).toBe(true)
  await phone.see('North up and flat')
  await phone.press('3D view')
  await expect
    .poll(() => phone.asked('MLRNCameraModule').at(-1))
    .toEqual(['setStop', expect.any(Number), { pitch: 60, zoom: 16, duration: 700, easing: 'ease' }])
  await phone.press('About this map')
  expect(phone.asked('MLRNMapViewModule').at(-1)).toEqual(['showAttribution', expect.any(Number)])
})

test("a phone that can't draw the vector map has Google's", async ({ startAs }) => {
  const phone = await startAs('guest', { modules: { MLRNMapViewModule: null } })
  await phone.press(/^Map locked/)
  await phone.see('Map active')
  expect(phone.shows('3D view')).toBe(false)
})
