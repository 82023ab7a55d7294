import { getGuest, guestCancelBooked, guestFeaturesQRcodeEnable, type VisitorBooking } from '@/backend/endpoints/guests'
import { listFrom, requireSuccess, type Id } from '@/backend/http'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { leaveFormerCommunity } from '@/community/frame/leaveFormerCommunity'
import { readHouseholds } from '../readHouseholds'
import { t } from '../texts'

export function useVisitorRecords(communityId: string) {
  const page = usePageNavigation()

  async function getAllVisitorRecord() {
    const [bookings, households, hasQRcodes] = await Promise.all([
      getGuest({ communityId }).then(listFrom),
      readHouseholds(communityId),
      guestFeaturesQRcodeEnable({ communityId })
        .then(requireSuccess)
        .then(Boolean, () => false),
    ])
    return bookings.map((booking) => {
      const id = String(booking.TabletId)
      return { ...booking, hasQRcodes, household: households.find((own) => own.id === id) ?? { id, name: '' } }
    })
  }

  const { data: records, ...request } = useLoad(getAllVisitorRecord, [], {
    immediate: false,
    onError: leaveFormerCommunity(page, communityId),
  })

  usePageEvents({
    pageBeforeIn() {
      if (!communityId) return page.toastAndBack(t('General.CommunityNotActivated'))
      page.backIfOffline()
      void request.load()
    },
  })

  const { run: cancel } = useAction(
    async ({ Id }: VisitorBooking) => {
      requireSuccess(await guestCancelBooked({ bookedId: Id }))
      // Stays true even if the reload fails.
      const CancelInfo = { CreateAt: new Date().toISOString() }
      records.value = records.value.map((record) => (record.Id === Id ? { ...record, CancelInfo } : record))
      return () => {
        $showToast(t('VisitorRecord.CancelSuccessMsg'))
        void request.load()
      }
    },
    {
      spinner: true,
      errors: { default: () => $showToast(t('VisitorRecord.CancelFailMsg')) },
    },
  )

  /** Hides the record until it has been read again. */
  function reloadEdited(id: Id) {
    records.value = records.value.filter((record) => record.Id !== id)
    void request.load()
  }

  function getQRcode({ Id, BookGuest, GuestVerificationCode }: VisitorBooking) {
    const arriveTime = BookGuest?.EstimatedTimeOfArrival ?? ''
    const query = { qrcode: Id, verificationCode: GuestVerificationCode?.VerificationCode }
    page.open('visitorSuccess', { comId: communityId, arriveTime }, { query })
  }

  async function handleCancel(booking: VisitorBooking) {
    const question = {
      confirmTitle: t('VisitorRecord.CheckCancelTitle'),
      confirmText: t('VisitorRecord.CheckCancelMsg'),
    }
    if (await $confirm(question)) await cancel(booking)
  }

  return { ...request, records, reloadEdited, getQRcode, handleCancel }
}
