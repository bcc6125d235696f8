export type Tree = { readonly [key: string]: unknown }
export type Texts = Map<string, string>

/** All texts of a catalogue under their dotted keys, those of the legal documents' lists by their place. */
export function flatten(tree: Tree, prefix = ''): Texts {
  return new Map(
    Object.entries(tree).flatMap(([key, value]) =>
      typeof value === 'string'
        ? [[prefix + key, value] as [string, string]]
        : [...flatten(value as Tree, `${prefix}${key}.`)],
    ),
  )
}

export const placeholdersOf = (text: string) => new Set(text.match(/\{\{\w+\}\}/g))

export const withoutPlaceholders = (text: string) => text.replace(/\{\{\w+\}\}/g, ' ')

/** Nothing to translate: placeholders, digits and signs. */
export const isPattern = (text: string) => !/\p{L}/u.test(withoutPlaceholders(text))
