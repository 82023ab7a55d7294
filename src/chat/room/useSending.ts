import type { Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { formatDate } from '@/base/dates'
import { getCompressedImage } from '@/base/pictures'
import {
  chatRoomSendFile,
  chatRoomSendMessage,
  platformConsultationChatRoomSendImage,
  platformConsultationChatRoomSendMessage,
} from '@/backend/endpoints/serviceChat'
import { LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { showToast } from '@/device/dialogs/toast'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { oneTap, useAction } from '@/shell/page/useAction'
import { getPhoto } from '@/shell/photos/choosePhoto'
import { isTooLong } from './bubbles'
import { inOrder } from './inOrder'
import { addOutgoing, findOutgoing, setOutgoingState, useDraft, type OutgoingMessage } from './outbox'
import { t } from './texts'

const maxPictureSize = 8 * 1_048_576

interface Room {
  id: string
  type: string
  cannedMessages: Ref<string[]>
  /** Loads the newest messages. */
  catchUp: () => Promise<void>
  /** Called when a message has been added below the others. */
  onAdded: () => void
}

/** In the middle, as the message and its button to send it again are at the bottom. */
const tellFailure = () => void showToast(t('ChatDetail.SendMessageFailToast'), 'center')

/** What the member writes. A message shows at once; the chat service's copy replaces it. */
export function useSending({ id: roomId, type, cannedMessages, catchUp, onAdded }: Room) {
  const store = useAppStore()
  const draft = useDraft(roomId)
  const isPlatform = type === 'EcPlatformConsultation'

  function post({ id: MessageId, text, picture }: OutgoingMessage) {
    if (!picture) {
      const send = isPlatform ? platformConsultationChatRoomSendMessage : chatRoomSendMessage
      return send({ RoomId: roomId, MessageId, Content: text })
    }
    const form = new FormData()
    form.append('RoomId', roomId)
    form.append('MessageId', String(MessageId))
    form.append('FormFile', picture.file)
    return (isPlatform ? platformConsultationChatRoomSendImage : chatRoomSendFile)(form)
  }

  /** Resolves to false if the message hasn't arrived. */
  async function deliver(content: Pick<OutgoingMessage, 'text' | 'picture'> & { id?: number }) {
    const message = addOutgoing({ roomId, ...content })
    onAdded()
    try {
      // Texts arrive in their order. A slow picture doesn't hold them up.
      await inOrder(`${message.picture ? 'pictures' : 'texts'} ${roomId}`, async () => {
        if (findOutgoing(message.id)) await post(message) // gone after a sign-out
      })
      setOutgoingState(message.id, 'sent')
      return true
    } catch (error) {
      setOutgoingState(message.id, 'failed')
      // The chat service may have confirmed it meanwhile, or may still do so.
      return !findOutgoing(message.id) || error instanceof LostWrite
    }
  }

  async function sendDirectMsg() {
    if (!store.onLineType) return $disconnectionShowToast()
    const text = draft.value
    if (!text.trim()) return
    if (isTooLong(text)) return $showToast(t('ChatDetail.StringTooLong'))
    draft.value = ''
    await deliver({ text })
  }

  /** Ends at once, so that another one can follow. */
  const { run: clickQuickMsg } = useAction((text: string) => Promise.resolve(void deliverText({ text })), oneTap)

  async function deliverText({ id, text }: { id?: number; text: string }) {
    if (cannedMessages.value.includes(text)) void $firebaseLogEvent('聊聊', `罐頭訊息_${text}`)
    if (!(await deliver({ id, text }))) tellFailure()
  }

  async function sendPic(photo: File) {
    if (!store.onLineType) return $disconnectionShowToast()
    if (photo.size > maxPictureSize) return $showToast(t('ChatDetail.PictureTooLarge'))
    const now = new Date()
    const file = new File([photo], `${formatDate(now, 'YYYYMMDDHHmmssSSS')}.jpg`, {
      type: photo.type,
      lastModified: now.getTime(),
    })
    await deliver({ text: '', picture: { file, address: URL.createObjectURL(file) } })
  }

  async function openCamera(source: 'camera' | 'library') {
    const photo = await getPhoto({ source, saveToAlbum: source === 'camera' })
    if (!photo) return
    void $firebaseLogEvent('聊聊', source === 'camera' ? '相機' : '傳送圖片')
    await sendPic(await getCompressedImage(photo, { quality: 0.5 }))
  }

  /** A message that seemed to fail may have arrived all the same, so the room is read again first. */
  async function resend(id: number) {
    if (!store.onLineType) return $disconnectionShowToast()
    if (findOutgoing(id)?.state !== 'failed') return
    setOutgoingState(id, 'sending')
    try {
      await catchUp()
    } catch {
      setOutgoingState(id, 'failed')
      return tellFailure()
    }
    const unsent = findOutgoing(id)
    if (!unsent) return
    await (unsent.picture ? deliver(unsent) : deliverText(unsent))
  }

  return { draft, sendDirectMsg, clickQuickMsg, openCamera, resend }
}
