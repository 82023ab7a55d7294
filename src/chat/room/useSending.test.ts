/*
 * Follows texts and pictures from the draft through the outbox to mocked endpoints, and checks the
 * state in which each ends. All tests use the same room, and so the same outbox, which is emptied
 * before each one. `start` builds a new sender for it, `write` types and sends a text, and
 * `catchUp` stands in for reading the room again before something is sent once more.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import {
  chatRoomSendFile,
  chatRoomSendMessage,
  platformConsultationChatRoomSendMessage,
} from '@/backend/endpoints/serviceChat'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import { LostWrite, type ApiResponse } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $showToast } from '@/shell/dialogs/dialogs'
import { getPhoto } from '@/shell/photos/choosePhoto'
import { removeOutgoing, useOutgoing } from './outbox'
import { useSending } from './useSending'

vi.mock('@/backend/endpoints/serviceChat')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/photos/choosePhoto')

const outgoing = useOutgoing('room')
/**
 * One line for each outgoing message, such as 'a sent'. A picture has no text, which leaves '
 * sending' with a leading space.
 */
const shown = () => outgoing.value.map(({ text, state }) => `${text} ${state}`)
const catchUp = vi.fn(() => Promise.resolve())
const start = (type = 'EcConsultation') =>
  useSending({ id: 'room', type, cannedMessages: ref([]), catchUp, onAdded: () => {} })

/**
 * Returns the sender, so that a test can look at its draft or send again. Unless one is passed,
 * each call builds a new one.
 */
async function write(text: string, sending = start()) {
  sending.draft.value = text
  await sending.sendDirectMsg()
  return sending
}

// The store and the outbox outlive a test: one that ends offline or with a failed text would
// change the next.
beforeEach(() => {
  vi.clearAllMocks()
  useAppStore().onLineType = 1
  removeOutgoing(() => true)
  vi.mocked(chatRoomSendMessage).mockResolvedValue(responseWith(null))
})

it('sends a text as it was typed, through the host of its room', async () => {
  await write(' a\nb ')
  expect(chatRoomSendMessage).toHaveBeenCalledWith(expect.objectContaining({ RoomId: 'room', Content: ' a\nb ' }))
  await write('c', start('EcPlatformConsultation'))
  expect(platformConsultationChatRoomSendMessage).toHaveBeenCalledOnce()
})

it('keeps a text that is blank, too long or written offline in the field', async () => {
  const long = 'a'.repeat(8000)
  // A draft that is still there shows that the text was not taken. The checks below confirm that
  // nothing reached the outbox or the service either.
  expect([(await write(' \n')).draft.value, (await write(long)).draft.value]).toEqual([' \n', long])
  useAppStore().onLineType = 0
  expect((await write('a')).draft.value).toBe('a')
  expect(outgoing.value).toEqual([])
  expect(chatRoomSendMessage).not.toHaveBeenCalled()
})

it('sends one text after the other', async () => {
  let finish: (answer: ApiResponse<unknown>) => void = () => {}
  vi.mocked(chatRoomSendMessage).mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
  void write('a')
  // Comes from a second sender for the same room, so the order must hold across senders and not
  // just within one.
  void write('b')
  await flushPromises()
  expect(vi.mocked(chatRoomSendMessage).mock.calls.map(([{ Content }]) => Content)).toEqual(['a'])
  finish(responseWith(null))
  await flushPromises()
  expect(shown()).toEqual(['a sent', 'b sent'])
})

it('sends a text while a picture is slow', async () => {
  let finish: (answer: ApiResponse<unknown>) => void = () => {}
  vi.mocked(chatRoomSendFile).mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
  vi.mocked(getPhoto).mockResolvedValue(new File(['a'], 'a.jpg'))
  void start().openCamera('library')
  // Waits until the upload has begun; otherwise the text might simply be sent before it.
  await vi.waitFor(() => expect(chatRoomSendFile).toHaveBeenCalled())
  await write('b')
  expect(shown()).toEqual([' sending', 'b sent'])
  finish(responseWith(null))
})

it('keeps an unsent text when the room is built anew', () => {
  start().draft.value = 'half a sentence'
  expect(start().draft.value).toBe('half a sentence')
})

it('offers a refused text again, and sends it unless it has arrived after all', async () => {
  vi.mocked(chatRoomSendMessage).mockRejectedValueOnce(refusalWith()).mockRejectedValueOnce(refusalWith())
  const sending = await write('a')
  await write('b')
  expect(shown()).toEqual(['a failed', 'b failed'])
  const [a, b] = outgoing.value.map(({ id }) => id)

  useAppStore().onLineType = 0
  // Neither attempt may send anything: the first is offline, and in the second the catch-up fails,
  // which leaves open whether the text has already arrived.
  await sending.resend(a ?? 0)
  useAppStore().onLineType = 1
  catchUp.mockRejectedValueOnce(new Error('busy'))
  await sending.resend(a ?? 0)
  expect(shown()).toEqual(['a failed', 'b failed'])

  await sending.resend(a ?? 0)
  // A text that is sent again moves to the end, behind the one that still waits.
  expect(shown()).toEqual(['b failed', 'a sent'])
  // Acts as if the catch-up had found the copy of b, which takes it out of the outbox.
  catchUp.mockImplementationOnce(() => Promise.resolve(removeOutgoing(({ id }) => id === b)))
  await sending.resend(b ?? 0)
  // The two refused attempts and the repetition of a; b was not sent a second time.
  expect(chatRoomSendMessage).toHaveBeenCalledTimes(3)
})

it('sends a text without an answer again under its own id, also after a restart', async () => {
  vi.mocked(chatRoomSendMessage).mockRejectedValue(new LostWrite('504'))
  const sending = await write('a')
  await sending.resend(outgoing.value[0]?.id ?? 0)
  expect(shown()).toEqual(['a failed'])

  // Loads the modules anew, with empty memory, so the text found below must have been stored
  // outside them.
  vi.resetModules()
  const restarted = { ...(await import('./useSending')), ...(await import('./outbox')) }
  const left = restarted.useOutgoing('room').value
  expect(left.map(({ text, state }) => [text, state])).toEqual([['a', 'failed']])
  const room = { id: 'room', type: 'EcConsultation', cannedMessages: ref([]), catchUp, onAdded: () => {} }
  await restarted.useSending(room).resend(left[0]?.id ?? 0)
  const ids = vi.mocked(chatRoomSendMessage).mock.calls.map(([{ MessageId }]) => MessageId)
  // Three requests, from the first attempt, the repetition and the one after the restart, all with
  // one id. That lets them be recognised as the same message.
  expect([ids.length, new Set(ids).size]).toEqual([3, 1])
})

it('keeps a text whose connection is lost just before it is sent again', async () => {
  vi.mocked(chatRoomSendMessage).mockRejectedValueOnce(refusalWith()).mockRejectedValueOnce(new Error('offline'))
  const sending = await write('a')
  // The connection goes after the check of what has arrived and before the sending, when the text
  // could get lost between the two.
  catchUp.mockImplementationOnce(() => {
    useAppStore().onLineType = 0
    return Promise.resolve()
  })
  await sending.resend(outgoing.value[0]?.id ?? 0)
  expect(shown()).toEqual(['a failed'])
})

it('sends pictures of up to 8 MB under the name of the moment', async () => {
  vi.mocked(chatRoomSendFile).mockResolvedValue(responseWith(null))
  const photo = (bytes: number) => new File([new Uint8Array(bytes)], 'a.jpg', { type: 'image/jpeg' })
  // 8,388,608 bytes. The first photo has exactly this size and is sent; the second has one byte
  // more and leads to the message instead.
  const limit = 8 * 1_048_576
  vi.mocked(getPhoto)
    .mockResolvedValueOnce(photo(limit))
    .mockResolvedValueOnce(photo(limit + 1))
  const sending = start()
  await sending.openCamera('library')
  await sending.openCamera('library')
  const sent = vi.mocked(chatRoomSendFile).mock.calls.map(([form]) => form.get('FormFile') as File)
  // Only one upload, named with 17 digits instead of the file's own name.
  expect(sent.map(({ name, size }) => [/^\d{17}\.jpg$/.test(name), size])).toEqual([[true, limit]])
  expect($showToast).toHaveBeenCalledExactlyOnceWith('上傳照片單張最多可為8MB')
})
