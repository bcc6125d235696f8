import type { ErrorHandler, Priority } from './log'

export function writeLog(priority: Priority, line: string, extra?: object): void {
  if (extra) console[priority](line, extra)
  else console[priority](line)
}

/** The browser writes them to its console by itself, and the page goes on. */
let handler: ErrorHandler = () => undefined

export function wrapErrorHandler(wrap: (previous: ErrorHandler) => ErrorHandler): void {
  handler = wrap(handler)
}

window.addEventListener('error', ({ error }) => {
  if (error) handler(error, false) // without one it is the browser's own remark, about layout for instance
})
window.addEventListener('unhandledrejection', ({ reason }) => handler(reason, false))
