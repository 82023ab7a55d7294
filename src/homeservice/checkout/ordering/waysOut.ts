/*
 * Opens the pages that the checkout leads to: the order and the order list in the storefront, chat
 * rooms, consultations and the home page. The ways out close the service screen before they open
 * their target. Those that must first look up a chat room ask `isHere` after the wait, and do
 * nothing if the user has left meanwhile.
 */
import { EnvConfig } from '@/base/env'
import { chatRoomInfoExists, platformConsultationChatRoomInfoExists } from '@/backend/endpoints/serviceChat'
import { dataOf, url, type ApiResponse, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { serviceScreenClose } from '@/shell/router/screens'
import { goHome, openPage, routerOf } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'
import type { OrderKey } from '../../payment/results/payResult'
import { t } from './texts'

const openStorefront = (path: string) => openWebPage(EnvConfig.ECommerceWebURI + path)

// These two open above the checkout, which stays as it is.
export const showOrderList = () => openStorefront('member/orderList/')
export const showOrder = ({ orderId, orderSn }: OrderKey) => openStorefront(url`member/order/${orderId}-${orderSn}`)

/** Whether the order or its chat has just been opened, as by a push about it. */
export async function isOrderShown({ orderId }: OrderKey) {
  const webPage = useAppStore().browserInFront?.start
  // A web page in front decides alone. In /member/order/123-A9 the match stops at the hyphen and
  // gives '123', the first part of the path that showOrder builds. The id is compared as text,
  // since it may be a number.
  if (webPage) return /\/member\/order\/(\w+)/.exec(webPage)?.[1] === String(orderId)
  const { name, params } = routerOf('main').currentRoute
  if (name !== 'chatDetail') return false
  // A failed lookup counts as no room, so the order is taken as not shown.
  const room = await chatRoomInfoExists({ orderId }).then(dataOf, () => null)
  return room?.ChatRoomId === params.roomId
}

// Every way out of the checkout closes the service screen, and with it the page and its popups.

export function goDetailPage(order: OrderKey) {
  serviceScreenClose()
  void showOrder(order)
}

export function goListPage() {
  serviceScreenClose()
  void showOrderList()
}

export function goIndexPage() {
  serviceScreenClose()
  goHome()
}

const inService = 1

export function showConsultations(isHere: () => boolean) {
  // The list opens even if the checkout has already been left; only the closing depends on it.
  if (isHere()) serviceScreenClose()
  void openPage('consultOrderList', { tab: inService }, { inPlace: true })
}

export function goToChatRoom(roomId: string, type: 'EcConsultation' | 'EcPlatformConsultation') {
  serviceScreenClose()
  void openPage('chatDetail', { roomId, type }, { inPlace: true })
}

/**
 * A failure becomes an empty id, which callers treat like a missing room.
 */
const findRoom = (request: Promise<ApiResponse<{ ChatRoomId: string }>>) =>
  whileWaiting(request.then((answer) => dataOf(answer).ChatRoomId)).catch(() => '')

export async function goChatDetailPage(orderId: Id, isHere: () => boolean) {
  const roomId = await findRoom(chatRoomInfoExists({ orderId }))
  if (!isHere()) return
  if (roomId) return goToChatRoom(roomId, 'EcConsultation')
  $showToast(t('ServiceCheckout.ChatCreateRoomFail'))
  serviceScreenClose()
  // Without a room, the consultation's own page takes the place of the chat.
  void openPage('consultOrderDetail', { orderId })
}

export async function goPlatformConsultationChatDetailPage(PlatformConsultationId: Id, isHere: () => boolean) {
  const roomId = await findRoom(platformConsultationChatRoomInfoExists({ PlatformConsultationId }))
  if (!isHere()) return
  if (roomId) return goToChatRoom(roomId, 'EcPlatformConsultation')
  $showToast(t('ServiceCheckout.ChatCreateRoomFail'))
  serviceScreenClose()
}
