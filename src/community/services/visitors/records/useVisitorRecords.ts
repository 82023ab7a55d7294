/*
 * Keeps the list of a community's visits and the actions on it. Each load joins the bookings with
 * household names and with whether the community offers QR codes. Cancelling and sharing both go
 * back to the back end through `readNow`, since the list on screen may be stale. After a change
 * the list is adjusted locally first and then loaded again.
 */
import { getGuest, guestCancelBooked, guestFeaturesQRcodeEnable, type VisitorBooking } from '@/backend/endpoints/guests'
import { listFrom, type Id } from '@/backend/http'
import { unlessDone } from '@/backend/writeOnce'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { leaveFormerCommunity } from '@/community/frame/leaveFormerCommunity'
import { findHousehold, readHouseholds } from '@/community/households/phoneHouseholds'
import { t } from '../texts'

/** `sharePass` turns a visit's pass into a picture. */
export function useVisitorRecords(communityId: string, sharePass: (booking: VisitorBooking) => unknown) {
  const page = usePageNavigation()

  async function getAllVisitorRecord() {
    // The three requests run side by side. If the bookings or the households fail, the whole load
    // fails, but a failed feature request only counts as having no QR codes.
    const [bookings, households, hasQRcodes] = await Promise.all([
      getGuest({ communityId }).then(listFrom),
      readHouseholds(),
      guestFeaturesQRcodeEnable({ communityId }).then(
        ({ Data }) => !!Data,
        () => false,
      ),
    ])
    // A booking whose household isn't found stays in the list, with an empty name.
    return bookings.map((booking) => {
      const name = findHousehold(households, booking.TabletId)?.tabletNote ?? ''
      return { ...booking, hasQRcodes, household: { id: String(booking.TabletId), name } }
    })
  }

  const {
    data: records,
    readNow,
    ...request
  } = useLoad(getAllVisitorRecord, [], {
    immediate: false,
    onError: leaveFormerCommunity(page, communityId),
  })

  usePageEvents({
    pageBeforeIn() {
      // Without a community id the requests would have nothing to ask for, so the page is left
      // before any is sent.
      if (!communityId) return page.toastAndBack(t('General.CommunityNotActivated'))
      page.backIfOffline()
      void request.load()
    },
  })

  const { run: cancel } = useAction(
    async ({ Id }: VisitorBooking) => {
      // The second argument reads the records afresh and tells whether this booking already
      // carries its `CancelInfo`, which shows that the cancellation has arrived.
      await unlessDone(guestCancelBooked({ bookedId: Id }), async () =>
        (await readNow()).some((record) => record.Id === Id && record.CancelInfo),
      )
      // Stays true even if the reload fails.
      const CancelInfo = { CreateAt: new Date().toISOString() }
      // The phone's own clock stands in for the time of cancelling until a reload brings the
      // stored one. The other records keep their objects.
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
    // `useVisitorPass` looks the visit up by `qrcode` when it is there, and by `verificationCode`
    // otherwise.
    const query = { qrcode: Id, verificationCode: GuestVerificationCode?.VerificationCode }
    page.open('visitorSuccess', { comId: communityId, arriveTime }, { query })
  }

  /** The family may have moved or cancelled the visit. While the host can't tell, the known code is shared. */
  async function shareQRcode(booking: VisitorBooking) {
    // If reading fails, the booking from the screen takes the place of the list, so the lookup
    // below finds it by its own id.
    const bookings = await whileWaiting(readNow()).catch(() => [booking])
    const visit = bookings.find(({ Id }) => Id === booking.Id)
    // This comes before the look at `QRcode`, because a cancelled visit can still carry a code. A
    // visit missing from the fresh list counts as over, too. Without a code, the pass page is
    // opened to request one.
    if (!visit || visit.CancelInfo || visit.ArrivedInfo) $showToast(t('VisitorSuccess.Over'))
    else if (visit.QRcode) sharePass(visit)
    else getQRcode(visit)
  }

  async function handleCancel(booking: VisitorBooking) {
    const question = {
      confirmTitle: t('VisitorRecord.CheckCancelTitle'),
      confirmText: t('VisitorRecord.CheckCancelMsg'),
      confirmButton: t('VisitorRecord.Cancel'),
      cancelButton: t('General.Back'),
    }
    if (await $confirm(question)) await cancel(booking)
  }

  return { ...request, records, reloadEdited, getQRcode, shareQRcode, handleCancel }
}
