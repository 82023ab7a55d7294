/*
 * Checks that a device code is trimmed before it is cut: the 39 characters here become 37, then
 * 36.
 */
import { expect, it, vi } from 'vitest'
import { $firebaseSetUserProperty } from '@/base/analytics'
import { setDeviceCodeUserProperty } from './tokens'

vi.mock('@/base/analytics')

it('gives analytics no more of a device code than the 36 characters that it accepts', () => {
  setDeviceCodeUserProperty('test', ` ${'a'.repeat(36)}b `)
  expect($firebaseSetUserProperty).toHaveBeenCalledWith('device_code', 'a'.repeat(36))
})
