import type { en } from './locales/en'

/** Dotted paths of all texts; the lists of the legal documents are no texts. */
type Paths<T, Prefix extends string = ''> = {
  [K in keyof T & (string | number)]: T[K] extends string
    ? `${Prefix}${K}`
    : T[K] extends readonly unknown[]
      ? never
      : Paths<T[K], `${Prefix}${K}.`>
}[keyof T & (string | number)]

type TextAt<T, Path extends string> = Path extends `${infer Head}.${infer Rest}`
  ? Head extends keyof T
    ? TextAt<T[Head], Rest>
    : Head extends `${infer N extends number}`
      ? N extends keyof T
        ? TextAt<T[N], Rest>
        : never
      : never
  : Path extends keyof T
    ? T[Path]
    : Path extends `${infer N extends number}`
      ? N extends keyof T
        ? T[N]
        : never
      : never

type Placeholders<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}`
  ? Name | Placeholders<Rest>
  : never

type FamilyNames<Path extends string> = {
  [P in Path]: P extends `${infer Name}_one` ? (`${Name}_other` extends Path ? Name : never) : never
}[Path]

type EnglishPath = Paths<typeof en>

/** Texts that need a `count`; the language picks the form. */
export type PluralKey = FamilyNames<EnglishPath>
type PluralForm = `${PluralKey}_${'zero' | 'one' | 'two' | 'few' | 'many' | 'other'}`
export type PlainKey = Exclude<EnglishPath, PluralForm>
export type TextKey = PlainKey | PluralKey

type TextOf<Key extends string> = TextAt<typeof en, Key extends PluralKey ? `${Key}_other` : Key>
type Value = string | number
type Values<Key extends string> = { [Name in Placeholders<TextOf<Key>>]: Value } & (Key extends PluralKey
  ? { count: number }
  : unknown)

/** The values that a text needs; those without a placeholder take only the `context` of a gendered form. */
export type TextArguments<Key extends string> = [Key] extends [PluralKey]
  ? [values: Values<Key>]
  : [Placeholders<TextOf<Key>>] extends [never]
    ? [values?: { context?: string }]
    : [values: Values<Key> & { context?: string }]

/** Texts that stand as they are, for tables that name a text. */
export type BareKey = {
  [Key in PlainKey]: [Placeholders<TextOf<Key>>] extends [never] ? Key : never
}[PlainKey]

export type Translate = <Key extends TextKey>(key: Key, ...values: TextArguments<Key>) => string

/** Every text of English, in another language's words. */
export type Translated<T> = {
  [K in keyof T]: T[K] extends string
    ? string
    : T[K] extends readonly unknown[]
      ? readonly { title: string; body: string }[]
      : Translated<T[K]>
}

/** What a catalogue has and English has not, but for the forms that only its grammar knows. */
export type Strays<Catalogue> = Exclude<
  Paths<Catalogue>,
  EnglishPath | PluralForm | `${PlainKey}_${'male' | 'female'}`
>
