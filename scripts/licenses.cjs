/**
 * Writes the list of the open-source packages that the app ships, with their licences, from what is installed. Every
 * build begins with it. A file that would say the same stays as it is, or each day would make another build.
 */
const { existsSync, readdirSync, readFileSync, renameSync, writeFileSync } = require('node:fs')
const { join } = require('node:path')

const root = join(__dirname, '..')
const file = join(root, 'src/settings/licenses/packages.generated.json')
const read = path => JSON.parse(readFileSync(path, 'utf8'))

/** @param {unknown} author */
function authorText(author) {
  if (!author || typeof author === 'string') return author || null
  const { name, email, url } = /** @type {Record<string, string>} */ (author)
  return [name, email && `<${email}>`, url && `(${url})`].filter(Boolean).join(' ') || null
}

/** @param {Record<string, any>} about */
function licenseOf({ license, licenses }) {
  const one = license ?? licenses
  const names = [one].flat().map(entry => entry?.type ?? entry)
  return names.length > 1 ? `(${names.join(' OR ')})` : (names[0] ?? 'UNLICENSED')
}

/**
 * Of all its files: a typeface has a licence of its own beside that of the code.
 * @param {string} folder
 */
function licenseText(folder) {
  const texts = readdirSync(folder, { withFileTypes: true })
    .filter(entry => entry.isFile() && /^((un)?licen[cs]e|copying|notice)([._-]|$)/i.test(entry.name))
    .map(({ name }) => readFileSync(join(folder, name), 'utf8').replace(/\r\n?/g, '\n').trim())
  return texts.filter(Boolean).join('\n\n') || null
}

/** @param {{ name: string, version: string }} a  @param {{ name: string, version: string }} b */
function inOrder(a, b) {
  const scoped = Number(b.name.startsWith('@')) - Number(a.name.startsWith('@'))
  return scoped || (a.name < b.name ? -1 : a.name > b.name ? 1 : a.version < b.version ? -1 : 1)
}

function collect() {
  /** @type {string[]} */
  const texts = []
  const packages = new Map()
  const installed = Object.entries(read(join(root, 'package-lock.json')).packages)
  for (const [path, entry] of installed) {
    const folder = join(root, path)
    if (!path || entry.dev || !existsSync(join(folder, 'package.json'))) continue // not shipped, or for other systems
    const about = read(join(folder, 'package.json'))
    const name = about.name ?? path.split('node_modules/').pop()
    const key = `${name}@${about.version}`
    if (packages.has(key)) continue
    const text = licenseText(folder)
    if (text && !texts.includes(text)) texts.push(text)
    packages.set(key, {
      name,
      version: about.version,
      license: licenseOf(about),
      author: authorText(about.author),
      text: text ? texts.indexOf(text) : null,
    })
  }
  return { packages: [...packages.values()].sort(inOrder), texts }
}

function writeLicenses() {
  const list = collect()
  const { generated: _, ...last } = existsSync(file) ? read(file) : {}
  if (JSON.stringify(last) === JSON.stringify(list)) return
  const generated = new Date().toISOString().slice(0, 10)
  const making = `${file}.${process.pid}` // several builds may begin at once
  writeFileSync(making, JSON.stringify({ generated, ...list }))
  renameSync(making, file)
}

module.exports = { writeLicenses }
