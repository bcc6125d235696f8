import { expect, test } from 'vitest'
import {
  classifyNetworkFailure,
  isLocalDevHost,
  labEnabled,
  productionServer,
  resolveApiBaseUrl,
  secureUrl,
} from './baseUrl'

const phone = { platform: 'android', devHostUri: null, webHostname: null } as const
const browser = { platform: 'web', devHostUri: null, webHostname: '192.168.1.20' } as const

test.each([
  [
    'a real server stands as it is',
    { ...phone, envUrl: 'https://api.example.org/v2//' },
    'https://api.example.org/v2',
  ],
  ['an emulator', { ...phone, envUrl: 'http://localhost:4000' }, 'http://10.0.2.2:4000'],
  [
    'a phone beside the machine',
    { ...phone, envUrl: '', devHostUri: '192.168.1.7:8081' },
    'http://192.168.1.7:3000',
  ],
  [
    'an emulator that got its code from "localhost"',
    { ...phone, envUrl: '', devHostUri: 'localhost:8081' },
    'http://10.0.2.2:3000',
  ],
  [
    'a browser on another machine',
    { ...browser, envUrl: 'http://localhost:4000' },
    'http://192.168.1.20:4000',
  ],
])('resolveApiBaseUrl: %s', (_, from, expected) => {
  expect(resolveApiBaseUrl(from)).toBe(expected)
})

test.each([
  'LOCALHOST',
  'printer.local',
  '[fe80::1]',
  'fd12:3456::1',
  '10.1.2.3',
  '172.20.0.5',
  '192.168.1.20',
  '169.254.0.9',
])('%s is a machine nearby', host => expect(isLocalDevHost(host)).toBe(true))
test.each(['172.32.0.1', '8.8.8.8', 'example.org', '10.1.2.3.example.org', 'fdic.gov'])(
  '%s is not a machine nearby',
  host => expect(isLocalDevHost(host)).toBe(false),
)

test.each([
  ['https://api.mevrando.app', true],
  ['http://api.mevrando.app', false],
  ['https://localhost', false],
  ['https://93.184.216.34', false],
  ['https://[2001:db8::1]', false],
  ['https://gateway.internal', false],
  ['not a URL', false],
])('productionServer: %s', (url, expected) => {
  expect(productionServer(url)).toBe(expected)
})

test('the lab is never in a build for the real server, whatever its setting', () => {
  expect(labEnabled(false, 'true', 'https://api.mevrando.app')).toBe(false)
  expect(labEnabled(false, 'true', 'http://10.0.2.2:3000')).toBe(true)
  expect(labEnabled(false, 'yes', 'http://10.0.2.2:3000')).toBe(false)
})

test.each([
  ['wss stays', 'wss://example.org/', true, 'wss://example.org'],
  ['plain, the default port dropped', 'http://example.org:80/', true, 'https://example.org'],
  ['plain, another port', 'ws://example.org:8080', true, 'wss://example.org:8080'],
  ['nearby during development', 'http://192.168.1.7:3000', true, 'http://192.168.1.7:3000'],
  [
    'nearby, but in a build for the real server',
    'http://192.168.1.7:3000',
    false,
    'https://192.168.1.7:3000',
  ],
])('secureUrl: %s', (_, url, dev, expected) => {
  expect(secureUrl(url, { dev }).url).toBe(expected)
})

test('secureUrl refuses any other scheme', () => {
  expect(() => secureUrl('ftp://example.org', { dev: true })).toThrow('unsupported gateway URL scheme: ftp:')
})

test.each([
  ['javax.net.ssl.SSLHandshakeException: no trust', 'tls'],
  ['Trust anchor for certification path not found', 'tls'],
  ['failed with code -1202', 'tls'],
  ['failed with code -9813', 'tls'],
  ['failed with code -1001', 'network'],
  ['Unable to resolve host', 'network'],
  ['the mapping failure', 'network'],
])('classifyNetworkFailure: %s', (message, expected) => {
  expect(classifyNetworkFailure(new Error(message))).toBe(expected)
})
