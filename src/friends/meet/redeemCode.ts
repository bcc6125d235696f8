import { friendsApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { AppSocket } from '../../shell/realtime/socket'

const CONNECTION_MS = 10_000

/**
 * Tells the server whose code was scanned. Who that is comes over the connection alone, and is lost while there is
 * none: so the code waits for it. `isWanted` is asked before it is sent.
 */
export async function redeemFriendCode(
  socket: AppSocket | null,
  code: string,
  isWanted: () => boolean,
): Promise<void> {
  if (!socket || !(await isConnected(socket))) throw new ApiError(0, 'network_error')
  if (isWanted()) await friendsApi.scanQr(code)
}

async function isConnected(socket: AppSocket): Promise<boolean> {
  if (socket.connected) return true
  return new Promise(resolve => {
    const settle = () => {
      clearTimeout(timer)
      socket.off('connect', settle)
      resolve(socket.connected)
    }
    const timer = setTimeout(settle, CONNECTION_MS)
    socket.on('connect', settle)
  })
}
