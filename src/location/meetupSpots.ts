import type { Id, Iso, Point } from '../services/records/common'

export function rememberMeetupSpot(_intentId: Id, _spot: Point, _expiresAt: Iso): void {}
