/*
 * Runs the cancellation from the sheet: it validates the chosen reason, sends it, and reports
 * success, partial success or failure. goCancelConfirm does the checks and hands the final text to
 * changeOrder, which closes the sheet, sends the request and reloads the order. Failures and
 * partly cancelled orders both end in `explain`, which offers a contact that fits the cause.
 */
import { ref, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { listOf } from '@/base/data'
import { orderIntegrationCancelOrder } from '@/backend/endpoints/orders'
import { dataOf } from '@/backend/http'
import { $checkMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { unlessDone } from '@/backend/writeOnce'
import { t as shared } from '@/i18n/messages'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $alert, $disconnectionShowToast, $showToast, wantsToLeave } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { useAction } from '@/shell/page/useAction'
import { callCarrier } from '../../carriers'
import { t, tList } from '../texts'
import { useOrder } from '../useOrderDetail'
import { cancelFailure, partialFailure } from './cancelFailure'

const [isCancelled, isPartlyCancelled] = [1, 2]

/**
 * Also takes what partialFailure returns, as it has the same shape. Leaving the dialog means
 * getting in touch: by calling the carrier, or through the support chat.
 */
async function explain({ title, text, callsCarrier }: ReturnType<typeof cancelFailure>) {
  const contact = callsCarrier ? 'ContactKTJ' : 'ContactCustomerService'
  const question = { title, text, stay: shared('General.Confirm'), leave: t(`ServiceOrderDetail.${contact}`) }
  if (await wantsToLeave(question))
    await (callsCarrier ? callCarrier('KTJ') : openExternalLink(EnvConfig.LineSupportChatUrl))
}

/** The reasons of the sheet, and the cancellation with the chosen one. */
export function useCancelOrder(opened: Ref<boolean>) {
  const { orderId, matching, fetchData, readNow, flags } = useOrder()
  const reasons = tList('ServiceOrderDetail.CancelOptions')
  /** The last reason is a text of the member's own. */
  const ownReason = reasons.length - 1
  // An index into `reasons`; null until one is chosen.
  const chosen = ref<number | null>(null)
  const ownText = ref('')

  const { run: changeOrder } = useAction(
    async (Note: string) => {
      // Closed before the request, so after a failure the sheet is gone and only the explanation
      // shows.
      opened.value = false
      const cancellation = orderIntegrationCancelOrder({ OrderId: orderId, Note }).then(dataOf)
      // The second argument reads the order again and tells whether it is cancelled by now, for a
      // request whose outcome is unclear. No result therefore counts as a success below.
      const result = await unlessDone(cancellation, () => readNow().then(() => flags.value.orderCancel))
      if (!result || result.ResultStatus === isCancelled) $showToast(t('ServiceOrderDetail.CancelOrderSuccess'))
      matching.clearMatchResult()
      await fetchData()
      // A partly cancelled order gets no success toast. Its explanation is returned as a function,
      // after the order has been reloaded.
      return result?.ResultStatus === isPartlyCancelled
        ? () => void explain(partialFailure(listOf(result.TCatCancelResultList)))
        : undefined
    },
    {
      spinner: true,
      errors: { default: (error) => explain(cancelFailure(error)) },
    },
  )

  function goCancelConfirm() {
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    if (!$checkMembership()) return membershipConfirm()
    void $firebaseLogEvent('訂單詳情頁', 'button_取消訂單')
    // Compared with null, because 0 is the first reason and would be falsy.
    if (chosen.value === null) return $alert(t('ServiceOrderDetail.CancelOrderNoSelectAlert'))
    const note = chosen.value === ownReason ? ownText.value : (reasons[chosen.value] ?? '')
    // Catches the member's own reason when it was left empty.
    if (!note) return $alert(t('ServiceOrderDetail.CancelOrderNoMsgAlert'))
    void changeOrder(note)
  }

  return { reasons, ownReason, chosen, ownText, goCancelConfirm }
}
