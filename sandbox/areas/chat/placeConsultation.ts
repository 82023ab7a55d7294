/*
 * Creates a vendor consultation for a member and opens the chat that goes with it.
 * placeConsultation picks a number, lays the form's values over empty defaults and puts the record
 * at the front of the world's list. beginChat then writes the answers and the note as the member's
 * first message.
 */
import type { OrderRequest } from '../../../src/backend/records/orderRequest.ts'
import { nextMessageId, roomFor } from '../../world/chatRooms.ts'
import { vendorConsultationsIn, type VendorConsultation } from '../../world/consultations.ts'
import type { Entry } from '../../world/serviceHistory.ts'
import { findService } from '../../world/services.ts'
import { inDays } from '../../world/time.ts'
import type { World } from '../../world/world.ts'
import { optionsOf } from '../homeservice/serviceOptions.ts'

type Form = Pick<OrderRequest, 'channel' | 'referrer' | 'note' | 'optionDetails' | 'qaList'>

/**
 * Choices take their names and order from the service's options, so an option id that the service
 * doesn't have drops out. An answer with an unknown category stays, under an empty category name.
 */
function readForm(serviceId: number, { channel, referrer, note, optionDetails, qaList }: Form) {
  const categories = optionsOf(findService(serviceId), String)
  return {
    channel: channel.channel_type_id ? { id: channel.channel_type_id, other: channel.other } : undefined,
    referrer,
    note,
    choices: categories.flatMap(({ category_name: category, option }) =>
      option
        .filter((choice) => optionDetails.some(({ option_id }) => option_id === choice.option_id))
        .map((choice) => ({ category, name: choice.option_name })),
    ),
    answers: qaList.map(({ category_id, answer }) => ({
      category: categories.find((category) => category.category_id === category_id)?.category_name ?? '',
      answer,
    })),
  }
}

/** The chat begins with what the member has written in the form. */
function beginChat(world: World, { member, serviceId, answers, note }: VendorConsultation) {
  const text = [...answers.map(({ category, answer }) => `${category}：${answer}`), note].filter(Boolean).join('\n')
  const { messages } = roomFor(world, 'EcConsultation', { member, serviceId })
  // Written straight into the room, so it needs no hub and tells no connection. Without answers or
  // a note the room gets no message.
  if (text) messages.push({ id: nextMessageId(world), clientId: '0', sender: member, text, sentAt: Date.now() })
}

/** `orderId` is the one that the checkout gave it. */
export function placeConsultation(world: World, { member, serviceId }: Entry, orderId?: number, form?: Form) {
  const known = vendorConsultationsIn(world)
  // Without a given number, one more than the highest below 48000, and at least 47001: known
  // numbers 47003 and 48010 give 47004.
  const id =
    orderId ?? Math.max(47_000, ...known.filter((each) => each.orderId < 48_000).map((each) => each.orderId)) + 1
  const now = Date.now()
  const placed: VendorConsultation = {
    orderId: id,
    sn: `C${id}`,
    member,
    serviceId,
    stage: 2,
    placedAt: now,
    consultedAt: inDays(1),
    items: [{ category: '諮詢項目', name: '線上諮詢', price: 0, count: 1 }],
    choices: [],
    answers: [],
    referrer: '',
    note: '',
    steps: [{ note: '', at: now }],
    ...(form && readForm(serviceId, form)),
  }
  // At the front, because readers of this list take the first match as the newest.
  known.unshift(placed)
  beginChat(world, placed)
  return placed
}
