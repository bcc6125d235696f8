import { io } from 'socket.io-client'
import { expect, test, vi } from 'vitest'
import { friendsApi } from '../../services/api'
import { redeemFriendCode } from './redeemCode'

test('a code is not sent while nobody would hear whose it is', async () => {
  vi.useFakeTimers()
  const scan = vi.spyOn(friendsApi, 'scanQr')
  const offline = io('http://127.0.0.1', { autoConnect: false })
  const redeemed = redeemFriendCode(offline, 'ABCD234567', () => true)
  const failure = expect(redeemed).rejects.toMatchObject({ code: 'network_error' })
  await vi.advanceTimersByTimeAsync(10_000)
  await failure
  expect(scan).not.toHaveBeenCalled()
  vi.useRealTimers()
})
