/*
 * Turns a finished checkout form into a consultation request instead of an order, and takes the
 * buyer to the resulting conversation. Personal info is handled first, then an already open
 * consultation is looked for, and only if none turns up is the request built and sent. The same
 * lookup serves the check before sending, the handling of a refused send and the write-once
 * wrapper. Because the user can leave during any wait, isHere is asked again before moving to
 * another screen.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import {
  platformConsultationGetUserServicePlatformConsultation,
  platformConsultationSetPlatformConsultation,
} from '@/backend/endpoints/consultations'
import { dataOf, isRefusal, LostWrite } from '@/backend/http'
import { writeOnce } from '@/backend/writeOnce'
import { markOfferOrdered } from '@/navigation/flows/pushedOffers'
import { $alert, $confirm, alertAndWait } from '@/shell/dialogs/dialogs'
import { askToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { orderSent } from '@/shell/router/screens'
import { categoryKind, type Category } from '../../parts/selection'
import type { Checkout } from '../checkoutState'
import { hasChoices } from '../composition'
import { editPersonalInfo } from './beforeOrdering'
import type { OrderRun } from './orderRun'
import { t } from './texts'
import { goPlatformConsultationChatDetailPage, goToChatRoom } from './waysOut'

function answersOf(question: Category) {
  // Ticked options win over a note: options A (ticked) and B (unticked) give ['A']. An empty
  // result makes consultationRequest drop the question.
  if (hasChoices(question)) return question.option.filter(({ isCheck }) => isCheck).map((each) => each.option_name)
  return question.category_option === categoryKind.note && question.optionNote ? [question.optionNote] : []
}

const tickedIds = (rows: { Id: number; isCheck: boolean }[]) => rows.filter((row) => row.isCheck).map(({ Id }) => Id)

const otherChannel = 99

function consultationRequest({ buyer, serviceId, orderConfirmData, categories }: Checkout) {
  const { channel, note, contactMethodList, contactTimeList } = orderConfirmData
  const ChannelTypeId = Number(channel.channel_type_id)
  // Channel 99 adds ChannelTypeOther with the buyer's own text; for another id, such as 3, the
  // spread of false adds nothing, leaving { ChannelTypeId: 3 }.
  return {
    Name: buyer.Name,
    Phone: buyer.Phone,
    ServiceId: serviceId,
    Note: note.trim(),
    ChannelTypeList: [{ ChannelTypeId, ...(ChannelTypeId === otherChannel && { ChannelTypeOther: channel.other }) }],
    ContactMethodIdList: tickedIds(contactMethodList),
    ContactTimeIdList: tickedIds(contactTimeList),
    ConsultationQaList: categories
      .map((each) => ({ CategoryId: each.category_id, CategoryName: each.category_name, Answer: answersOf(each) }))
      .filter(({ Answer }) => Answer.length),
  }
}

async function findOpenConsultation({ ServiceId }: { ServiceId: Checkout['serviceId'] }) {
  const known = (await platformConsultationGetUserServicePlatformConsultation({ ServiceId })).Data
  // The strict comparison means that missing data or a missing flag counts as no open
  // consultation; only an explicit false yields the record.
  return known?.CanSetNewPlatformConsultation === false && known
}

/**
 * The key is the serialised request, so editing the note from "a" to "b" gives a different key.
 */
const sendConsultation = writeOnce(
  (request) => `platform consultation ${JSON.stringify(request)}`,
  (request: ReturnType<typeof consultationRequest>) =>
    platformConsultationSetPlatformConsultation(request).then(dataOf),
  findOpenConsultation,
)

/** A second try does no harm, because it looks for the first one. */
const explainFailure = (error: unknown) =>
  error instanceof LostWrite
    ? void askToCheck(t('ServiceCheckout.ConsultationUnconfirmed'))
    : $alert(t('ServiceCheckout.SetConsultationDefaultError'))

/** Resolves to whether there is one. If that can't be found out, the host decides. */
async function leadToOpenConsultation({ checkout, isHere }: OrderRun) {
  // A failed lookup becomes null and is treated like none found, so it doesn't block sending.
  const open = await whileWaiting(findOpenConsultation({ ServiceId: checkout.serviceId })).catch(() => null)
  if (!open || !isHere()) return false
  const goesThere = await $confirm(t('ServiceIntro.HasPlatformConsultationOrderInProgress'))
  // Declining still returns true, because an open consultation exists and the caller must not send
  // another.
  if (!goesThere || !isHere()) return true
  if (open.ChatRoomId) goToChatRoom(open.ChatRoomId, 'EcPlatformConsultation')
  else await goPlatformConsultationChatDetailPage(open.PlatformConsultationId, isHere)
  return true
}

/** Sends the form to the platform's customer service, instead of ordering, and leads to its chat room. */
export async function confirmPlatformConsultationCheckoutData(run: OrderRun) {
  const { checkout, isHere } = run
  const { serviceId, introData } = checkout
  await whileWaiting(editPersonalInfo(checkout))
  if ((await leadToOpenConsultation(run)) || !isHere()) return

  const created = await whileWaiting(sendConsultation(consultationRequest(checkout))).catch(async (error: unknown) => {
    if (isRefusal(error) && (await leadToOpenConsultation(run))) return
    // After the user has left, ordinary errors stay silent, but a lost write is still reported
    // because its outcome is unconfirmed.
    if (isHere() || error instanceof LostWrite) explainFailure(error)
  })
  // The catch handler resolves to undefined, so handled failures stop here, before anything is
  // recorded as sent.
  if (!created) return
  orderSent()
  void $firebaseLogEvent('平台諮詢', `成立諮詢單_${serviceId}_${introData.service_title}`)
  markOfferOrdered(serviceId, 'push_success_plarform_consultation')
  await alertAndWait({
    alertTitle: '',
    alertText: t('ServiceCheckout.SetPlatformConsultationSuccessText'),
    confirmButton: isHere() ? t('ServiceCheckout.SetOrderSuccessConfirmGoChat') : undefined,
  })
  // Asked anew, since the user may have left while the alert was open.
  if (isHere()) await goPlatformConsultationChatDetailPage(created.PlatformConsultationId, isHere)
}
