import {
  platformConsultationGetUserServicePlatformConsultation,
  platformConsultationSetPlatformConsultation,
} from '@/backend/endpoints/consultations'
import { platformConsultationChatRoomInfoExists } from '@/backend/endpoints/serviceChat'
import { LostWrite, url, type ApiResponse, type Id } from '@/backend/http'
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

/** A failed or refused request is a failure of its step; a successful one without data is an unknown error. */
async function take<T>(step: keyof typeof failures, request: Promise<ApiResponse<T>>) {
  const { Data } = await request.catch((error: unknown) => {
    throw error instanceof LostWrite ? error : new StepFailed(step)
  })
  if (!Data) throw new Error('The answer is empty')
  return Data
}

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

const always = () => true

const openRoom = (search: ReturnType<typeof roomOf>, isWanted = always) =>
  whileWaiting(search).then(
    (roomId) => (isWanted() ? openPage('chatDetail', { roomId, type: 'EcPlatformConsultation' }) : undefined),
    showFailure,
  )

async function createRoom(serviceId: Id) {
  try {
    return await roomOf(await setQuickPlatformConsultation(serviceId))
  } catch (error) {
    const isRefused = error instanceof StepFailed && error.step === 'create' // perhaps because one is open already
    if (!isRefused && !(error instanceof LostWrite)) throw error
    const open = await getPlatformConsultationInfo(serviceId)
    if (open.CanSetNewPlatformConsultation) throw new StepFailed('create')
    return roomOf(open)
  }
}

/** Places a new quick consultation in the chat room of an earlier one. Shows its own error messages; false on failure. */
export const renewConsultation = (serviceId: Id) =>
  createRoom(serviceId).then(
    () => true,
    (failure: unknown) => {
      showFailure(failure)
      return false
    },
  )

interface Options {
  /** The member has to confirm it before a new consultation is placed. */
  question?: string
  /** Asked after each wait. False once the calling page has been left. */
  isWanted?: () => boolean
}

/** Opens a chat with the platform's customer service, and places a consultation first if none is open. */
export async function startQuickConsultation(serviceId: Id, { question, isWanted = always }: Options = {}) {
  const open = await whileWaiting(getPlatformConsultationInfo(serviceId)).catch(showFailure)
  if (!open || !isWanted()) return
  if (!open.CanSetNewPlatformConsultation) return openRoom(roomOf(open), isWanted)
  if (!question || (await $confirm(question))) return openRoom(createRoom(serviceId), isWanted)
}

/** Opens the purchase page of a consultation, or offers the chat of the one that is still open. */
export async function openConsultOption(serviceId: Id, source: Source) {
  const open = await whileWaiting(getPlatformConsultationInfo(serviceId)).catch(showFailure)
  if (!open) return
  if (open.CanSetNewPlatformConsultation) return openStorefront(url`category/-1/${serviceId}/purchase`, source)
  if (await $confirm(t('ServiceIntro.HasPlatformConsultationOrderInProgress'))) await openRoom(roomOf(open))
}
