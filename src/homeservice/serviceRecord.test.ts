/*
 * Checks that reading a service withdraws its promotion flag for one process mode and keeps it for
 * another.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { readService } from './serviceRecord'

it.each([
  ['TCatLogistic', false],
  ['KTJLogistic', true],
])('promises only the promotions that an order can name: %s', async (Mode, has_promotion) => {
  // The back end promises promotions in both rows, so a false can only come from readService.
  fakeBackEnd({ GetMainDetail: () => success({ has_promotion: true, ServiceProcessMode: { Mode } }) })
  expect(await readService(502)).toMatchObject({ has_promotion })
})
