import type { MfaChallenge, SignInReply } from '../../services/records/account'
import { getDeletionNotice } from '../deletion'

/** The user was asked on signing in whether to call off the deletion of the account, and left it: nobody is in. */
export function isDeletionKept(reply: SignInReply | MfaChallenge): boolean {
  return 'deletion_pending' in reply && getDeletionNotice().scheduledAt !== null
}
