/*
 * Runs the upload against a fake back end that first fails and then succeeds, showing that only a
 * successful upload counts as done.
 */
import { expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { sendAdvertisingId } from './advertisingId'
import { fakeBackEnd, success } from '../fakeBackEnd'

vi.mock('@/device/vendors/advertisingId', () => ({ readAdvertisingId: () => Promise.resolve('phone 1') }))

it('is sent until the back end has it, and then no more', async () => {
  updateDeviceRecord({ time: '2999-12-31' })
  fakeBackEnd({})
  // The failed call must leave the id unstored, or the next one would skip the upload.
  await expect(sendAdvertisingId()).rejects.toThrow()
  const { sent } = fakeBackEnd({ '/Device/AdvertisingId': () => success(true) })
  await sendAdvertisingId()
  await sendAdvertisingId()
  expect(sent.map(({ body }) => JSON.parse(body))).toEqual([{ Platform: 2, AdvertisingId: 'phone 1' }])
})
