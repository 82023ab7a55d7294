/*
 * Leads a member to the chat with a service's vendor, either an existing one or one that follows
 * from a new consultation. openVendorRoom only searches and opens. transferConsultation checks its
 * input, asks, and leaves the order to placeOrder, which places it first and then looks up its
 * room by the new order id.
 */
import { parseRecord } from '@/base/storage'
import {
  consultationServiceChatRoom,
  consultationSetConsultationOrderByVendor,
} from '@/backend/endpoints/consultations'
import { chatRoomInfoExists } from '@/backend/endpoints/serviceChat'
import { dataOf, LostWrite, listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { NotSent } from '@/shell/dialogs/outcomes'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { linkTo, openPage } from '@/shell/router/views'
import { t } from '../texts'

// Consultations with a service's vendor, started by web pages.

const openRoom = (roomId: string) => openPage('chatDetail', { roomId, type: 'EcConsultation' })

/** The id of the vendor's chat room about an order. */
export const roomOfOrder = async (orderId: string | number) => dataOf(await chatRoomInfoExists({ orderId })).ChatRoomId

const roomOfService = async (serviceId: string) => listFrom(await consultationServiceChatRoom(serviceId))[0]?.ChatRoomId

/** Opens the chat about an order, or about a service when there is no order yet. */
export async function openVendorRoom(serviceId?: string, orderId?: string) {
  // An order id takes precedence over the service id. With neither, nothing happens.
  const search = orderId ? roomOfOrder(orderId) : serviceId && roomOfService(serviceId)
  if (!search) return
  // A failed search ends like an empty one, with the message that there is no chat.
  const room = await whileWaiting(search).catch(() => undefined)
  return room ? openRoom(room) : $alert(t('Links.NoChatRoom'))
}

/**
 * Without a connection only a toast appears, and onClose is not called.
 */
function explain(text: string, onClose?: () => unknown) {
  if (useAppStore().onLineType) $alert(text, onClose)
  else $disconnectionShowToast()
}

const showChats = () => openPage('messageBox', { tab: 'chat' })

async function placeOrder(order: { ServiceId: number }) {
  if (!useAppStore().onLineType) return $disconnectionShowToast()
  const consultation = {
    subject: `consultation ${order.ServiceId}`,
    title: t('Links.Consultation'),
    page: linkTo('messageBox', { tab: 'chat' }),
    spinner: true,
  }
  try {
    const placed = await sendOnce(consultation, () => consultationSetConsultationOrderByVendor(order))
    // The search has its own catch because the order already exists by now. Reaching the outer one
    // would tell the user that the consultation failed; with null they are sent to the chat list
    // instead.
    const room = placed && (await whileWaiting(roomOfOrder(placed.orders.order_id)).catch(() => null))
    return await (room ? openRoom(room) : explain(t('Links.ConsultationPlaced'), showChats))
  } catch (error) {
    if (error instanceof NotSent) return
    // Past this line the order may or may not have been placed, so the user is offered a look at
    // the chats.
    if (!(error instanceof LostWrite)) return explain(t('Links.ConsultationFailed'))
    return (await offerToCheck(t('Links.ViewChats'))) ? showChats() : undefined
  }
}

/** After a confirmation, creates the consultation that a web page prepared and opens its chat. */
export async function transferConsultation(serviceId = '', fields = '') {
  const given = parseRecord(fields)
  const ServiceId = Number.parseInt(serviceId)
  // An empty or non-numeric id parses to NaN and is dropped without a message, as are 0 and fields
  // that aren't an object.
  if (!ServiceId || !given || Array.isArray(given)) return
  if (await $confirm(t('Links.SendConsultation'))) await placeOrder({ ServiceId, ...given })
}
