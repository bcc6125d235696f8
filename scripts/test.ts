/** Everything that CI runs. The steps don't need each other, so they run side by side. */
import { run } from './run.ts'

const STEPS = ['types', 'lint', 'unit', 'journeys', 'android']

const begun = Date.now()
const failed: string[] = []
await Promise.all(
  STEPS.map(async step => {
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
console.log(`\n${STEPS.length - failed.length} passed, ${failed.length} failed`)
if (failed.length > 0) process.exit(1)
