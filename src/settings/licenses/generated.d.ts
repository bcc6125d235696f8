/** Made when the app is built. */
declare module '*.generated.json' {
  const made: unknown
  export default made
}
