import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { getGuest, guestCancelBooked, guestFeaturesQRcodeEnable } from '@/backend/endpoints/guests'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { listFrom, requireSuccess } from '@/backend/http'
import { $alert, $errorAlert, alertAndWait } from '../dialogs/dialogs'
import { useAction } from './useAction'
import { useLoad } from './useLoad'

vi.mock('../dialogs/dialogs')

it('by default tells the truth and reloads the page after a lost write, and only then', async () => {
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: '2099-01-01' })
  const { to } = fakeBackEnd({
    '/v3.3/Guest/5': () => success([]),
    '/CancelBooked': () => {
      throw new TypeError('Failed to fetch')
    },
    '/QRcodeEnable/5': () => {
      throw new TypeError('Failed to fetch')
    },
  })
  let page!: { cancel: () => unknown; look: () => unknown }
  const wrapper = mount({
    setup() {
      useLoad(async () => listFrom(await getGuest({ communityId: '5' })), [])
      const failed = { errors: { default: () => $alert('failed') } }
      const { run: cancel } = useAction(async () => requireSuccess(await guestCancelBooked({ bookedId: 1 })), failed)
      const { run: look } = useAction(
        async () => requireSuccess(await guestFeaturesQRcodeEnable({ communityId: '5' })),
        failed,
      )
      page = { cancel, look }
      return () => null
    },
  })
  await vi.waitFor(() => expect(to('/v3.3/Guest/5')).toHaveLength(1))
  await page.look()
  expect(to('/v3.3/Guest/5')).toHaveLength(1)
  expect($alert).toHaveBeenCalledExactlyOnceWith('failed')
  await page.cancel()
  await vi.waitFor(() => expect(to('/v3.3/Guest/5')).toHaveLength(2))
  expect(alertAndWait).toHaveBeenCalledOnce()
  expect($alert).toHaveBeenCalledOnce()
  expect($errorAlert).not.toHaveBeenCalled()
  wrapper.unmount()
})
