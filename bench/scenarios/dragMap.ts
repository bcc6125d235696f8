import type { Scenario, Situation } from '../scenario.ts'

const STEPS = 60
/** Written by the scenario itself: the app says nothing about a drag. */
const DONE = 'The map was dragged.'

const mapWith = (pins: string): Situation => ({
  user: 'guest',
  path: '/controls',
  async ready(page) {
    await page.getByText(pins, { exact: true }).click()
    await page.getByRole('button', { name: 'Coffee, Noa' }).waitFor()
    await page.getByRole('button', { name: /^Map locked/ }).dblclick()
  },
  async press(page) {
    const { x, y } = (await page.locator('canvas').boundingBox())!
    await page.mouse.click(x + 5, y + 5)
    await page.mouse.down()
    for (let step = 0; step < STEPS; step += 1) await page.mouse.move(x + 5 + 2 * step, y + 5 + step)
    await page.mouse.up()
    await page.evaluate(text => document.body.append(text), DONE)
  },
  until: DONE,
})

export default {
  title: `A map dragged in ${STEPS} steps`,
  situations: { '300 pins': mapWith('300 pins'), '3 pins': mapWith('3 pins') },
} satisfies Scenario
