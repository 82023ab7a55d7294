/*
 * Keeps the record of the consultation that a chat room belongs to and offers what can be done
 * with it: load it, refresh it, close it or start another. Vendor and platform rooms ask different
 * endpoints, but both answers end up in `consultationInfo`, from which the title and the ended
 * state are derived. `load` must get the record first, because service times and canned messages
 * depend on its service id. Later reads go through `readLatest`, so that answers arriving out of
 * order do no harm. In rooms of other types, loading and refreshing do nothing.
 */
import { computed, ref, shallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { EnvConfig } from '@/base/env'
import {
  chatRoomCloseConsultation,
  chatRoomConsumerTemplate,
  chatRoomLastOrderDetail,
  chatRoomLastOrderInfo,
  chatRoomServiceTimes,
  platformConsultationChatRoomGetConsumerTemplate,
  platformConsultationChatRoomGetRoomLastPlatformConsultationDetail,
} from '@/backend/endpoints/serviceChat'
import { mainGetMainDetail } from '@/backend/endpoints/services'
import { dataOf, listFrom, url } from '@/backend/http'
import { $checkMembership } from '@/backend/session/membership'
import { renewConsultation } from '@/navigation/flows/consultations'
import { $showToast, $confirm } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { onReloadPages } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openWebPage } from '@/shell/webPages'
import type { ChatBubble } from './bubbles'
import { startStep } from './startStep'
import { t } from './texts'
import { useQuestions } from './useQuestions'

/**
 * The vendor's answer is stored as it comes, while the platform's is translated field by field
 * into this shape.
 */
export interface ConsultationInfo {
  order_id: number
  service_id: number
  service_title: string
  process_id: number
  isQuickConsultation?: boolean
}

/**
 * The same number marks the end in the extras of a message, see `ended` in `bubbles.ts`; the two
 * must agree.
 */
const endedProcess = 3

/** The consultation that a room is about; other rooms have none. */
export function useConsultation(roomId: string, type: string) {
  const isVendor = type === 'EcConsultation'
  const isPlatform = type === 'EcPlatformConsultation'
  const page = usePageNavigation()
  // Shallow, so the record has to be replaced as a whole; changing one of its fields would update
  // nothing on the page.
  const consultationInfo = shallowRef<ConsultationInfo | null>(null)
  /** The vendor's room of an ordinary order. */
  const isAboutOrder = ref(false)
  const tipText = ref('')
  const cannedMessages = ref<string[]>([])
  const questions = useQuestions(roomId, consultationInfo)

  const pageTitle = computed(() =>
    (isVendor || isPlatform) && !isAboutOrder.value
      ? (consultationInfo.value?.service_title ?? '')
      : t('ChatDetail.Title'),
  )
  const isConsultationEnd = computed(() => consultationInfo.value?.process_id === endedProcess)

  let sentReads = 0
  let shownRead = 0
  /** A slow answer must not reopen a consultation that a later request has shown as ended. */
  async function readLatest<T>(request: Promise<T>, show: (last: T) => void) {
    const read = ++sentReads
    const last = await request
    // If read 2 answers before read 1, `shownRead` is 2 and the answer to 1 is not shown. A failed
    // read doesn't raise `shownRead`, so an older answer can still be shown after it.
    if (read > shownRead) {
      shownRead = read
      show(last)
    }
    // The caller gets its own answer even if a newer one is on display.
    return last
  }

  const readVendorConsultation = () =>
    readLatest(chatRoomLastOrderInfo({ roomId }).then(dataOf), (last) => {
      // An answer without a service keeps the record held so far. The room counts as one about an
      // order only while no record has been found.
      if (last.service_id) consultationInfo.value = last
      isAboutOrder.value = !consultationInfo.value
    })

  const readPlatformConsultation = () =>
    readLatest(
      platformConsultationChatRoomGetRoomLastPlatformConsultationDetail({ RoomId: roomId }).then(dataOf),
      (last) => {
        consultationInfo.value = {
          order_id: last.PlatformConsultationId,
          service_id: last.ServiceId,
          service_title: last.ServiceTitle,
          process_id: last.ProcessStatusId,
          isQuickConsultation: last.IsQuickConsultation,
        }
        // A refresh can close the questions but doesn't ask them; that is left to `load`.
        if (!last.ShowPlatformConsultationQuestion) questions.isOpen.value = false
      },
    )

  /** A failure keeps the record that is shown. */
  async function refresh() {
    const read = isVendor ? readVendorConsultation : isPlatform ? readPlatformConsultation : undefined
    await read?.().catch(() => undefined)
  }
  onReloadPages(refresh)

  async function readServiceTimes() {
    const serviceId = consultationInfo.value?.service_id
    if (serviceId) tipText.value = (await chatRoomServiceTimes({ serviceId })).Data ?? ''
  }

  async function showCannedMessages(messages: ReturnType<typeof chatRoomConsumerTemplate>) {
    if (!consultationInfo.value?.service_id) return
    cannedMessages.value = listFrom(await messages)
  }

  async function load() {
    if (!isVendor && !isPlatform) return
    // Requested before the consultation is known, so that the two run side by side.
    const messages = (isVendor ? chatRoomConsumerTemplate : platformConsultationChatRoomGetConsumerTemplate)()
    // If the consultation can't be read or has no service, nobody awaits this request, and its
    // failure would surface as an unhandled rejection. `showCannedMessages` still sees the failure
    // when it does await.
    messages.catch(() => undefined) // they are only for a consultation
    if (isVendor) {
      await startStep(t('ChatDetail.ServiceTimesFail'), readVendorConsultation())
    } else {
      const last = await startStep(t('ChatDetail.ConsultationFail'), readPlatformConsultation())
      const isAsked = last.IsQuickConsultation && last.ShowPlatformConsultationQuestion
      questions.ask(isAsked ? listOf(last.QuestionList) : [])
    }
    // One can write without them.
    await Promise.allSettled([isVendor && readServiceTimes(), showCannedMessages(messages)])
  }

  /** After a message that ends the consultation. */
  async function refreshAfter(bubble: ChatBubble) {
    // The two kinds of room look at different flags, so a platform consultation's end does not
    // refresh a vendor's room.
    const hasEnded = isVendor ? bubble.endsVendorConsultation : isPlatform && bubble.endsPlatformConsultation
    if (hasEnded) await refresh()
    return Boolean(hasEnded)
  }

  const { run: clickCloseConsultation } = useAction(
    async () => {
      const isSure = await $confirm({
        confirmTitle: t('ChatDetail.CloseConsultationConfirmTitle'),
        confirmText: t('ChatDetail.CloseConsultationConfirmText'),
      })
      // Read after the question, since the record may have been replaced while the dialog was
      // open.
      const orderId = consultationInfo.value?.order_id
      if (!isSure || !orderId) return
      const Content = t('ChatDetail.CloseConsultationContent')
      await whileWaiting(chatRoomCloseConsultation({ RoomId: roomId, Content }))
      void $firebaseLogEvent('聊聊', '結束諮詢')
      // The page to open is handed back as a function, after the request has succeeded.
      return () => page.open('consultOrderDetail', { orderId: String(orderId) })
    },
    { errors: { default: () => $showToast(t('ChatDetail.CloseConsultationFailToast')) } },
  )

  async function continueConsultation() {
    // A vendor's room asks for its last order anew; a platform room relies on the record it holds,
    // and 0 stands for none.
    const { service_id } = isVendor
      ? dataOf(await chatRoomLastOrderDetail({ roomId })).CustomerOrders
      : (consultationInfo.value ?? { service_id: 0 })
    const service = (await mainGetMainDetail({ service_id })).Data
    if (!service?.is_check || !service.is_app)
      return () => $showToast(t('ServiceOrderDetail.BuyAgainServiceCloseAlert'))
    // An ordinary consultation is bought again on the web. Just the quick kind is renewed in
    // place, after which `load` fetches the new record.
    if (!consultationInfo.value?.isQuickConsultation)
      return () =>
        openWebPage(EnvConfig.ECommerceWebURI + url`category/-1/${service.service_id}/purchase`, { trusted: true })
    const isRenewed = await renewConsultation(service.service_id)
    // It may exist even without a chat room of its own.
    await load().catch((failure: unknown) => {
      // After a successful renewal a failed load reaches the toast of `consultAgain`; otherwise it
      // is dropped.
      if (isRenewed) throw failure
    })
    return undefined
  }

  const { run: consultAgain } = useAction(continueConsultation, {
    spinner: true,
    errors: { default: () => $showToast(t('ChatDetail.GetOrderFail')) },
  })
  // Membership is checked before the action starts, so someone without it gets the invitation and
  // no request is sent.
  const clickConsultationAgain = () => ($checkMembership() ? consultAgain() : membershipConfirm())

  return {
    isAboutOrder,
    canBeClosed: computed(() => isVendor && !isAboutOrder.value),
    consultationInfo,
    pageTitle,
    tipText,
    cannedMessages,
    questions,
    isConsultationEnd,
    load,
    refreshAfter,
    clickCloseConsultation,
    clickConsultationAgain,
  }
}
