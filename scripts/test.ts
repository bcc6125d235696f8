/**
 * Everything that CI runs. No step needs another, but the journeys take the whole machine: beside them the others only
 * find out how slow it gets.
 */
import { npm, run } from './run.ts'

const STEPS = [['types', 'lint', 'unit', 'native', 'android'], ['journeys']]

const begun = Date.now()
const ended = { passed: 0, failed: 0, skipped: 0 }
for (const together of STEPS) {
  await Promise.all(
    together.map(async step => {
      const [result, output] = await run(...npm('run', '--silent', `test:${step}`)).then(
        output => [output.startsWith('Skipped: ') ? 'skipped' : 'passed', output] as const,
        (error: Error) => ['failed', error.message] as const,
      )
      ended[result]++
      const seconds = Math.round((Date.now() - begun) / 1000)
      console.log(
        `\n=== ${step}: ${result === 'failed' ? 'FAILED' : result} after ${seconds} s\n${output.trim()}`,
      )
    }),
  )
}
const skipped = ended.skipped > 0 ? `, ${ended.skipped} skipped` : ''
console.log(`\n${ended.passed} passed, ${ended.failed} failed${skipped}`)
if (ended.failed > 0) process.exit(1)
