/** The file system of Expo, on a folder of this machine's. */
import { randomUUID } from 'node:crypto'
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { plainPng } from '../../devserver/core/picture.ts'
import type { World } from './world.ts'

const PICTURE = plainPng(128, 128, [255, 35, 83])

const CLASSES = `files => {
  class Path extends expo.SharedObject {
    constructor(uri) { super(); this.path = uri }
    validatePath() {}
    get exists() { return files.exists(this.path, this.isFolder) }
    get size() { return files.size(this.path) }
    get modificationTime() { return files.modified(this.path) }
    get lastModified() { return files.modified(this.path) }
    delete() { files.delete(this.path) }
    moveSync(to, options) { this.path = files.move(this.path, to.uri, options?.overwrite === true) }
    async move(to, options) { this.moveSync(to, options) }
  }
  class FileSystemFile extends Path {
    isFolder = false
    get uri() { return this.path.replace(/\\/$/, '') }
    async bytes() { return Uint8Array.from(files.read(this.path)) }
    async write(content) { files.write(this.path, content) }
  }
  class FileSystemDirectory extends Path {
    isFolder = true
    get uri() { return this.path.replace(/\\/?$/, '/') }
    listAsRecords() { return files.list(this.path) }
  }
  class Task extends expo.SharedObject {}
  return { FileSystemFile, FileSystemDirectory, FileSystemUploadTask: Task, FileSystemDownloadTask: Task, FileSystemWatcher: Task }
}`

export function fileSystem(folder: string, world: World, reachable: (url: string) => string) {
  const cache = join(folder, 'cache')
  mkdirSync(cache, { recursive: true })
  const pathOf = (uri: string) => fileURLToPath(uri)
  const known = (uri: string) => statSync(pathOf(uri), { throwIfNoEntry: false })

  const files = {
    exists: (uri: string, isFolder: boolean) => known(uri)?.isDirectory() === isFolder,
    size: (uri: string) => known(uri)?.size ?? 0,
    modified: (uri: string) => known(uri)?.mtimeMs ?? null,
    read: (uri: string) => [...readFileSync(pathOf(uri))],
    write: (uri: string, content: ArrayLike<number>) => writeFileSync(pathOf(uri), Uint8Array.from(content)),
    delete(uri: string) {
      if (!known(uri)) throw new Error(`uri '${uri}' does not exist`)
      rmSync(pathOf(uri), { recursive: true })
    },
    move(from: string, to: string, overwrite: boolean) {
      if (!known(from)) throw new Error(`uri '${from}' does not exist`)
      if (known(to) && !overwrite) throw new Error('Destination already exists')
      renameSync(pathOf(from), pathOf(to))
      return to
    },
    list: (uri: string) =>
      readdirSync(pathOf(uri), { withFileTypes: true }).map(entry => {
        const isDirectory = entry.isDirectory()
        return {
          isDirectory,
          uri: `${pathToFileURL(join(pathOf(uri), entry.name))}${isDirectory ? '/' : ''}`,
        }
      }),
  }
  /** A new file in a folder of the cache, as the packages make theirs. */
  function create(folder: string, ending: string, content: Uint8Array = PICTURE): string {
    const file = join(cache, folder, `${randomUUID()}${ending}`)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, content)
    return `${pathToFileURL(file)}`
  }

  return {
    cache,
    create,
    /** What lies in the cache, folders left out. */
    list: () =>
      readdirSync(cache, { recursive: true, withFileTypes: true })
        .filter(entry => entry.isFile())
        .map(entry => relative(cache, join(entry.parentPath, entry.name))),
    module: {
      cacheDirectory: `${pathToFileURL(cache)}/`,
      documentDirectory: `${pathToFileURL(folder)}/`,
      ...world.inside(CLASSES)(world.into(files)),
      async downloadFileAsync(
        url: string,
        to: { uri: string },
        options?: { headers?: Record<string, string>; idempotent?: boolean },
      ) {
        if (existsSync(pathOf(to.uri)) && !options?.idempotent) throw new Error('Destination already exists')
        const reply = await fetch(reachable(url), { headers: { ...options?.headers } })
        if (!reply.ok) throw new Error(`Unable to download a file: response has status: ${reply.status}`)
        writeFileSync(pathOf(to.uri), new Uint8Array(await reply.arrayBuffer()))
        return { uri: to.uri }
      },
    },
  }
}
