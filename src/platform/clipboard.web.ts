import type { Clipboard } from './clipboard'
import { lacks } from './hook'
import { once } from './once'

export const loadClipboard = once<Clipboard>(() =>
  lacks('clipboard')
    ? null
    : { read: () => navigator.clipboard.readText(), write: text => navigator.clipboard.writeText(text) },
)
