/**
 * Whether the native modules fit Android and Expo, and their tests. It needs a JDK, but neither Gradle nor the Android
 * SDK, without which there is no real build.
 */
import { execFile } from 'node:child_process'
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { delimiter, join, resolve, sep } from 'node:path'
import { promisify } from 'node:util'
import { root } from '../../scripts/run.ts'
import { findJava, kotlinCompiler } from './tools.ts'

const modules = join(import.meta.dirname, '..')
const packages = join(root, 'node_modules')
const expo = join(packages, 'expo-modules-core/android/src')
/** Where Expo declares what modules are made of. */
const EXPO_SOURCES = [
  join(expo, 'withoutCompose'),
  ...[
    'AppContext',
    'exception/CodedException',
    'functions/AsyncFunctionBuilder',
    'modules/Module',
    'modules/ModuleDefinitionBuilder',
    'objects/ObjectDefinitionBuilder',
  ].map(name => join(expo, `main/java/expo/modules/kotlin/${name}.kt`)),
]

/** What compiles and runs Kotlin. */
function toolsOf(command: string, kotlin: string) {
  const jars = (...names: string[]) => names.map(name => join(kotlin, 'lib', `${name}.jar`)).join(delimiter)
  const libraries = jars('kotlin-stdlib', 'kotlinx-coroutines-core-jvm', 'kotlin-test', 'kotlin-test-junit')

  async function java(...args: string[]): Promise<{ code: number | string; output: string }> {
    const begun = promisify(execFile)(command, ['-XX:TieredStopAtLevel=1', ...args], { maxBuffer: 2 ** 28 })
    const { code = 0, stdout, stderr } = await begun.catch(error => error)
    return { code, output: stdout + stderr }
  }
  return {
    compile(out: string, sources: string[]) {
      const compiler = ['-cp', jars('kotlin-compiler'), 'org.jetbrains.kotlin.cli.jvm.K2JVMCompiler']
      // the language of the app's build, and about what Android 7 has of Java
      const versions = ['-language-version', '2.2', '-Xjdk-release=8']
      return java(...compiler, '-kotlin-home', kotlin, ...versions, '-cp', libraries, '-d', out, ...sources)
    },
    run: (built: string, ...args: string[]) => java('-cp', `${built}${delimiter}${libraries}`, ...args),
  }
}
type Tools = ReturnType<typeof toolsOf>

/** One file for each class, as the compiler wants them. */
async function writeSignatures(folder: string): Promise<void> {
  for (const file of ['android.java', 'libraries.java']) {
    const text = await readFile(join(import.meta.dirname, file), 'utf8')
    for (const unit of text.split(/^(?=package )/m).slice(1)) {
      const home = join(folder, unit.match(/package ([\w.]+)/)![1]!.replaceAll('.', '/'))
      await mkdir(home, { recursive: true })
      await writeFile(join(home, `${unit.match(/(?:class|interface) (\w+)/)![1]}.java`), unit)
    }
  }
}

/** Expo's sources are full of errors here, since React Native is missing. Those in our files are real. */
async function checkTypes(tools: Tools, ours: string[], signatures: string, out: string): Promise<string> {
  const { code, output } = await tools.compile(out, [...ours, signatures, ...EXPO_SOURCES])
  const messages = output.split(/^(?=\S+:\d+:\d+: )/m)
  // the compiler names files as seen from here
  const about = (folder: string) =>
    messages.filter(text => resolve(text.split(':', 1)[0]!).startsWith(folder))
  if (about(expo).length === 0) throw new Error(`The compiler ended with ${code}.\n${output.slice(-2000)}`)
  if (about(modules).length > 0) throw new Error(about(modules).join(''))
  return 'The native modules fit Android and Expo.'
}

/** Of whatever needs no phone. */
async function runTests(tools: Tools, ours: string[], signatures: string, out: string): Promise<string> {
  const texts = await Promise.all(ours.map(file => readFile(file, 'utf8')))
  const plain = ours.filter((_, i) => !/^import (android|androidx|expo)\./m.test(texts[i]!))
  const built = await tools.compile(out, [...plain, signatures, join(import.meta.dirname, 'RunTests.kt')])
  if (built.code !== 0) throw new Error(built.output)
  const tests = plain.flatMap(
    file => file.match(/java[\\/](com[\\/].*Test)\.kt$/)?.[1]?.replaceAll(sep, '.') ?? [],
  )
  const { code, output } = await tools.run(out, 'RunTestsKt', ...tests)
  if (code !== 0) throw new Error(output)
  return output.trim()
}

/** Its parts only work together, and Gradle would mix them without a word. */
async function checkMedia3(): Promise<string> {
  const [ours, theirs] = await Promise.all(
    [join(modules, 'video-trim'), join(packages, 'expo-video')].map(async folder => {
      const text = await readFile(join(folder, 'android/build.gradle'), 'utf8')
      return text.match(/media3\w* = "(.+)"/i)?.[1]
    }),
  )
  if (!ours || ours !== theirs) throw new Error(`video-trim has media3 ${ours}, but expo-video ${theirs}.`)
  return `Both take media3 ${ours}.`
}

async function check(tools: Tools): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'mevrando-'))
  try {
    const signatures = join(folder, 'signatures')
    await writeSignatures(signatures)
    const ours = (await readdir(modules, { recursive: true }))
      .filter(name => /[\\/]android[\\/]src[\\/].*\.kt$/.test(name))
      .map(name => join(modules, name))
    const results = await Promise.all([
      checkTypes(tools, ours, signatures, join(folder, 'types')),
      runTests(tools, ours, signatures, join(folder, 'tests')),
      checkMedia3(),
    ])
    console.log(results.join('\n'))
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

const java = await findJava()
if (java) await check(toolsOf(java, await kotlinCompiler()))
else if (process.env.CI) throw new Error('The native modules need a JDK to be checked.')
else console.log('Skipped: there is no JDK here, so nobody has checked the native modules.')
