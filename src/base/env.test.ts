/*
 * Checks lookup by name; `toString`, which every object inherits, must not count as a setting.
 */
import { expect, it } from 'vitest'
import { EnvConfig, getEnvData } from './env'

it('settings are read by their names, and an unknown name gives nothing', () => {
  expect(getEnvData('ECommerceURI')).toBe(EnvConfig.ECommerceURI)
  expect(getEnvData('toString')).toBeUndefined()
})
