export type Priority = 'error' | 'warn' | 'info'
export type ErrorHandler = (error: unknown, fatal: boolean) => void

/** Into the device's log, in release builds too. */
export function writeLog(priority: Priority, line: string, extra?: object): void {
  if (extra) console[priority](line, extra)
  else console[priority](line)
}

/**
 * Puts a handler in place of the present one and hands it the old one to call on. Call that last: after a fatal
 * error it ends the app.
 */
export function wrapErrorHandler(wrap: (previous: ErrorHandler) => ErrorHandler): void {
  const previous = ErrorUtils.getGlobalHandler()
  const handler = wrap((error, fatal) => previous(error, fatal))
  ErrorUtils.setGlobalHandler((error: unknown, fatal?: boolean) => handler(error, fatal ?? false))
}
