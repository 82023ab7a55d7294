/*
 * Looks up the chat room that belongs to an order and then opens its page. The returned function
 * checks membership first, so whoever fails the check gets the membership dialog and no room is
 * looked up.
 */
import { $checkMembership } from '@/backend/session/membership'
import { roomOfOrder } from '@/navigation/flows/vendorConsultations'
import { $showToast } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from './texts'

/** Opens the vendor's chat room about an order. `onFound` runs just before. */
export function useOrderRoom() {
  const { open } = usePageNavigation()

  const { run } = useAction(
    async (orderId: string | number, onFound?: () => unknown) => {
      const roomId = await roomOfOrder(orderId)
      if (!roomId) throw new Error('The order has no room')
      // The navigation is handed back as a function for `useAction` to call, so `onFound` can run
      // only once a room id is known.
      return () => {
        onFound?.()
        open('chatDetail', { roomId, type: 'EcConsultation' })
      }
    },
    { spinner: true, errors: { default: () => $showToast(t('ConsultOrderList.GoChatFail')) } },
  )

  return (...order: Parameters<typeof run>) => ($checkMembership() ? run(...order) : membershipConfirm())
}
