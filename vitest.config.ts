import { defineConfig } from 'vitest/config'
import licenses from './scripts/licenses.cjs'

licenses.writeLicenses() // it lies among the sources, and a fresh clone has had no build

export default defineConfig({
  define: { __DEV__: 'true' },
  resolve: {
    // the browser's half of each pair in platform/, as in the browser build
    extensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.js', '.json'],
    alias: { 'react-native': 'react-native-web' },
  },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'devserver/**/*.test.ts'],
    environment: 'happy-dom',
    testTimeout: 30_000, // the first test of a file waits for what it imports, on a busy machine for longer than 5 s
  },
})
