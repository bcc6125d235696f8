import { existsSync } from 'node:fs'
import { copyFile, mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { npm, root, run } from '../../scripts/run.ts'
import compiler from './compiler/package.json' with { type: 'json' }

/** The `java` of a JDK; null: there is none. A bare runtime doesn't know what older versions of Java have. */
export async function findJava(): Promise<string | null> {
  const { JAVA_HOME } = process.env
  for (const java of [...(JAVA_HOME ? [join(JAVA_HOME, 'bin/java')] : []), 'java']) {
    const about = await run(java, ['-XshowSettings:properties', '-version']).catch(() => '')
    const home = about.match(/java\.home = (.+)/)?.[1]
    if (home && existsSync(join(home, 'lib/ct.sym'))) return java
  }
  return null
}

/** Gives the compiler's folder. It is fetched when it is first needed: its 90 MB serve this check alone. */
export async function kotlinCompiler(): Promise<string> {
  const cache = join(root, 'node_modules/.cache')
  const home = join(cache, `kotlin-${compiler.dependencies['kotlin-compiler']}`)
  if (!existsSync(home)) {
    await mkdir(cache, { recursive: true })
    const unfinished = await mkdtemp(`${home}-`)
    try {
      for (const file of ['package.json', 'package-lock.json']) {
        await copyFile(join(import.meta.dirname, 'compiler', file), join(unfinished, file))
      }
      await run(...npm('ci', '--ignore-scripts', '--prefix', unfinished))
      await rename(unfinished, home)
    } catch (error) {
      if (!existsSync(home)) throw error // else another run was faster
    } finally {
      await rm(unfinished, { recursive: true, force: true })
    }
  }
  return join(home, 'node_modules/kotlin-compiler')
}
