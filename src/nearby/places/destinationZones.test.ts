import { expect, test } from 'vitest'
import { ApiError } from '../../services/client'
import { zoneAckRequired } from './destinationZones'

test.each([
  ['a known zone', 'destination_zone_ack_required', 'area_b', 'area_b'],
  ['another spelling', 'destination_zone_ack_required', 'AREA_B', null],
  ['none', 'destination_zone_ack_required', undefined, null],
  ['a zone with another code', 'validation_error', 'area_b', null],
])('zoneAckRequired: %s', (_, code, zone, expected) => {
  expect(zoneAckRequired(new ApiError(409, code, undefined, undefined, { error: code, zone }))).toBe(expected)
})
