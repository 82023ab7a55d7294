/*
 * Checks that `fetchMainData` still returns the service, without a promotion, when the server
 * refuses the promotions that the record announces.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { fetchMainData } from './fetchMainData'

it('still shows a service whose promotion has ended', async () => {
  fakeBackEnd({
    GetMainDetail: () => success({ service_id: 601, is_check: 1, has_promotion: true }),
    GetPromotionDataByServiceId: () => refused(400002, 200),
  })
  const intro = await fetchMainData('601')
  expect(intro?.service.service_id).toBe(601)
  expect(intro?.promotion).toBeUndefined()
})
