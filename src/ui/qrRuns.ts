import { encode } from 'uqr'

export interface QrRuns {
  /** Modules on each side. */
  modules: number
  /** Row by row the runs of dark modules: where each starts, and how long it is. */
  rows: [start: number, length: number][][]
}

export function qrRuns(text: string): QrRuns {
  const { data, size } = encode(text, { ecc: 'M', border: 0 })
  const rows = data.map(row => {
    const runs: [number, number][] = []
    row.forEach((dark, column) => {
      const last = runs.at(-1)
      if (!dark) return
      if (last && last[0] + last[1] === column) last[1] += 1
      else runs.push([column, 1])
    })
    return runs
  })
  return { modules: size, rows }
}
