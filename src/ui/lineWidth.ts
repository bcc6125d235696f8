/** In a bold text of size 1. */
const WIDTHS: readonly [letters: RegExp, width: number][] = [
  [/\p{Mn}/u, 0], // above or below its letter
  [/[\s.,:;!|'’iIjlіוןי׳]|\p{Mc}/u, 0.3],
  [/["()\-frtזנג״]/, 0.47],
  [/[mwMW@%æœÆŒжшщюыфЖШЩЮФМש]|\p{Script=Han}/u, 0.92],
]
const OTHERS = 0.66

/** About how wide a bold text is on one line; rather more than less, since what is too long is cut or torn. */
export function lineWidth(text: string, fontSize: number): number {
  let width = 0
  for (const letter of text) width += WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? OTHERS
  return width * fontSize
}
