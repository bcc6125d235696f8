/**
 * Everything that CI runs. No step needs another, but the journeys take the whole machine: beside them the others only
 * find out how slow it gets.
 */
import { run } from './run.ts'

const STEPS = [['types', 'lint', 'unit', 'android'], ['journeys']]

const begun = Date.now()
const failed: string[] = []
for (const together of STEPS) {
  await Promise.all(
    together.map(async step => {
      const outcome = await run('npm', ['run', '--silent', `test:${step}`]).then(
        output => ({ output, ok: true }),
        (error: Error) => ({ output: error.message, ok: false }),
      )
      if (!outcome.ok) failed.push(step)
      const seconds = Math.round((Date.now() - begun) / 1000)
      console.log(
        `\n=== ${step}: ${outcome.ok ? 'passed' : 'FAILED'} after ${seconds} s\n${outcome.output.trim()}`,
      )
    }),
  )
}
console.log(`\n${STEPS.flat().length - failed.length} passed, ${failed.length} failed`)
if (failed.length > 0) process.exit(1)
