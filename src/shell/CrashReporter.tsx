export function CrashReporter() {
  return null
}
