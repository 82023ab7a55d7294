import {
  platformConsultationGetUserServicePlatformConsultation,
  platformConsultationSetPlatformConsultation,
} from '@/backend/endpoints/consultations'
import { platformConsultationChatRoomInfoExists } from '@/backend/endpoints/serviceChat'
import { dataOf, url, type ApiResponse, type Id } from '@/backend/http'
import { readMembership } from '@/backend/session/membership'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { openPage } from '@/shell/router/views'
import { openStorefront, type Source } from '../links/webTargets'
import { t } from '../texts'

// Consultations: questions to our customer service about a service, asked in a chat room.

const failures = {
  info: () => $showToast(t('ServiceIntro.PlatformConsultationInfoGetError')),
  room: () => $showToast(t('ServiceIntro.PlatformConsultationNoChatRoomError')),
  order: () => $showToast(t('ServiceIntro.PlatformConsultationOrderError')),
  create: () => $alert(t('ServiceCheckout.SetConsultationDefaultError')),
}

class StepFailed extends Error {
  constructor(readonly step: keyof typeof failures) {
    super(`Consultation: ${step}`)
  }
}

const take = <T>(step: keyof typeof failures, request: Promise<ApiResponse<T>>) =>
  request.then(dataOf).catch(() => {
    throw new StepFailed(step)
  })

function setQuickPlatformConsultation(ServiceId: Id) {
  const { Name = '', Phone } = readMembership()?.personalInfo ?? {}
  if (!Phone) throw new StepFailed('create')
  const order = { ServiceId, Name, Phone, IsQuickConsultation: true, ChannelTypeList: [{ ChannelTypeId: 1 }] }
  return take('create', platformConsultationSetPlatformConsultation(order))
}

const getPlatformConsultationInfo = (ServiceId: Id) =>
  take('info', platformConsultationGetUserServicePlatformConsultation({ ServiceId }))

type Consultation = Awaited<ReturnType<typeof getPlatformConsultationInfo>>

async function roomOf({ ChatRoomId, PlatformConsultationId }: Partial<Consultation>) {
  if (ChatRoomId) return ChatRoomId
  if (!PlatformConsultationId) throw new StepFailed('order')
  const room = await take('room', platformConsultationChatRoomInfoExists({ PlatformConsultationId }))
  if (!room.ChatRoomId) throw new StepFailed('room')
  return room.ChatRoomId
}

function showFailure(failure: unknown) {
  if (failure instanceof StepFailed) failures[failure.step]()
  else $showToast(t('ServiceIntro.PlatformConsultationUnknownError'))
}

const openRoom = (search: ReturnType<typeof roomOf>) =>
  whileWaiting(search).then((roomId) => openPage('chatDetail', { roomId, type: 'EcPlatformConsultation' }), showFailure)

const createRoom = async (serviceId: Id) => roomOf(await setQuickPlatformConsultation(serviceId))

/**
 * Opens a chat with the platform's customer service, and places a consultation first if none is open. With a
 * `question`, the member has to confirm a new consultation.
 */
export async function startQuickConsultation(serviceId: Id, question?: string) {
  const open = await whileWaiting(getPlatformConsultationInfo(serviceId)).catch(showFailure)
  if (!open) return
  if (!open.CanSetNewPlatformConsultation) return openRoom(roomOf(open))
  const create = () => openRoom(createRoom(serviceId))
  return question ? $confirm(question, create) : create()
}

/** Opens the purchase page of a consultation, or offers the chat of the one that is still open. */
export async function openConsultOption(serviceId: Id, source: Source) {
  const open = await whileWaiting(getPlatformConsultationInfo(serviceId)).catch(() => null)
  if (open?.CanSetNewPlatformConsultation) return openStorefront(url`category/-1/${serviceId}/purchase`, source)
  if (open) await $confirm(t('ServiceIntro.HasPlatformConsultationOrderInProgress'), () => openRoom(roomOf(open)))
}
