import { getGuest, guestCancelBooked, type VisitorBooking } from '@/backend/endpoints/guests'
import { listFrom, requireSuccess } from '@/backend/http'
import { onPushAbout } from '@/navigation/push/pushedChanges'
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
    const [bookings, households] = await Promise.all([
      getGuest({ communityId }).then(listFrom),
      readHouseholds(communityId),
    ])
    return bookings.map((booking) => {
      const id = String(booking.TabletId)
      return { ...booking, household: households.find((own) => own.id === id) ?? { id, name: '' } }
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

  onPushAbout(['Guest'], request.load)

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

  const handleCancel = (booking: VisitorBooking) =>
    $confirm(
      { confirmTitle: t('VisitorRecord.CheckCancelTitle'), confirmText: t('VisitorRecord.CheckCancelMsg') },
      () => cancel(booking),
    )

  return { ...request, records, handleCancel }
}
