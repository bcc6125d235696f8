const NARROW = /[\s.,:;!|'’"()\-fijlrtIі׳״וזיןנג]/
const WIDE = /[mwMW@%ЖШЩЮжшщю]/

/** About how wide a bold text is on one line. */
export function lineWidth(text: string, fontSize: number): number {
  let letters = 0
  for (const letter of text) letters += NARROW.test(letter) ? 0.37 : WIDE.test(letter) ? 0.9 : 0.62
  return letters * fontSize
}
