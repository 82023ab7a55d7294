/*
 * Answers the platform consultation routes: opening a consultation for a service, chatting in its
 * room, answering its questions and closing it. A consultation is found among the asker's own,
 * either by id or through the service that it shares with a room. Records are stored oldest first
 * and read newest first, so the latest one for the room's service decides whether a message may be
 * sent. Messages go through the shared chat functions, which store them, broadcast them and
 * schedule the partner's reply.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { roomFor } from '../../world/chatRooms.ts'
import { platformConsultationsIn, type PlatformConsultation } from '../../world/consultations.ts'
import { findService } from '../../world/services.ts'
import { consultationQuestions } from '../homeservice/serviceOptions.ts'
import { answerSoon, findRoom, post, postAsPartner } from './messages.ts'

const scheme = 'DeviceToken'

/** A guest may consult the platform too, and is known by the device. */
const askerOf = ({ device }: Request) => device.member ?? device.code

/** The newest first. */
const consultationsOf = (request: Request) =>
  platformConsultationsIn(request.world)
    .filter(({ member }) => member === askerOf(request))
    .toReversed()

/**
 * An asker may have one open consultation for each service. A new record has no isEnded, which
 * counts as open.
 */
const openConsultation = (request: Request) =>
  consultationsOf(request).find(({ serviceId, isEnded }) => serviceId === request.number('ServiceId') && !isEnded)

/**
 * Whatever value lacks holds, it leaves the room id empty. The consultation id is hidden only when
 * lacks is 'id'.
 */
const roomIdOf = ({ world }: Request, consultation?: PlatformConsultation) =>
  !consultation || consultation.lacks ? '' : roomFor(world, 'EcPlatformConsultation', consultation).id

function startConsultation(request: Request) {
  if (openConsultation(request)) throw new Refusal(400000, '此服務尚有未結束的諮詢單')
  const known = platformConsultationsIn(request.world)
  // The number follows from the list's length: with three known records the next is 7004. Removing
  // a record could make a number come up twice.
  const id = 7001 + known.length
  const serviceId = findService(request.number('ServiceId')).id
  // Added at the end, since consultationsOf reverses the list to get the newest first.
  known.push({ id, member: askerOf(request), serviceId, isQuick: Boolean(request.value('IsQuickConsultation')) })
  return { PlatformConsultationId: id }
}

const roomOf = ({ world, device, text }: Request) => findRoom(world, device.member, text('RoomId'))

/**
 * A room names a service, not a consultation, so the newest one for that service is taken. It may
 * have ended, which lets showLast still display it and leaves the check to send.
 */
function lastOf(request: Request) {
  const { serviceId } = roomOf(request)
  const last = consultationsOf(request).find((each) => each.serviceId === serviceId)
  if (!last) throw new Refusal(404000, '這個聊天室沒有諮詢單')
  return last
}

function showLast(request: Request) {
  // Questions are offered only in a quick consultation whose answers are unset. An empty list is
  // truthy and counts as set, so both send and reply end the offer. In the question list, OptionId
  // 2 has a lowest limit of 1 whatever the question itself says.
  const { id, serviceId, isEnded, isQuick, answers } = lastOf(request)
  return {
    PlatformConsultationId: id,
    ServiceId: serviceId,
    ServiceTitle: findService(serviceId).title,
    ProcessStatusId: isEnded ? 3 : 2,
    QaList: answers ?? [],
    IsQuickConsultation: Boolean(isQuick),
    ShowPlatformConsultationQuestion: Boolean(isQuick && !answers),
    QuestionList: consultationQuestions().map((question) => ({
      CategoryRecordId: question.CategoryId,
      CategoryRecordName: question.CategoryName,
      CategoryRecordDescription: question.CategoryDescription,
      CategoryRecordTips: question.Tips,
      OptionId: question.OptionId,
      IsRequired: question.IsRequired,
      LowestLimit: question.OptionId === 2 ? 1 : question.LowestLimit,
      MaxLimit: question.MaxLimit,
      ItemList: question.QuestionInfoList.map(({ QuestionId, QuestionName, QuestionDescription }) => ({
        ItemId: QuestionId,
        ItemName: QuestionName,
        ItemDescription: QuestionDescription,
      })),
    })),
  }
}

function send(request: Request, text: string | null, picture?: string) {
  const room = roomOf(request)
  const consultation = lastOf(request)
  // Checked before anything is stored, so a refused message leaves no trace in the room and starts
  // no timer.
  if (consultation.isEnded) throw new Refusal(400000, '諮詢已經結束')
  // Marks the questions as passed over once the member writes freely. Answers given earlier stay.
  consultation.answers ??= []
  // The request itself serves as the hub, because it carries both world and chatHub.
  post(request, room, {
    clientId: String(request.value('MessageId')),
    sender: room.member,
    text,
    attachment: picture ? { Url: picture } : undefined,
  })
  // Must follow post, because answerSoon takes the room's last message as the one the partner
  // reads.
  answerSoon(request, room)
}

function reply(request: Request) {
  // Searched among the asker's own, so somebody else's id is refused in the same way as an unknown
  // one.
  const consultation = consultationsOf(request).find(({ id }) => id === request.number('PlatformConsultationId'))
  if (!consultation || consultation.isEnded) throw new Refusal(404000, '找不到這筆諮詢單')
  // Wrapping and flattening turns a single answer and a list of answers alike into a list.
  const answers = [request.value('AnswerList')].flat() as { CategoryRecordName: string; Answer: string[] }[]
  // Replaces earlier answers as a whole instead of merging them.
  consultation.answers = answers
  const room = roomFor(request.world, 'EcPlatformConsultation', consultation)
  // One line for each question, so a question X answered with A and B reads "X：A、B". An empty list
  // gives no text and posts no message, yet the partner still responds.
  const text = answers.map(({ CategoryRecordName, Answer }) => `${CategoryRecordName}：${Answer.join('、')}`).join('\n')
  if (text) post(request, room, { clientId: `${Date.now()}`, sender: room.member, text })
  // Uses its own timer in place of answerSoon, so the partner sends this one line and nothing from
  // the fixed replies.
  request.chatHub.later(1000, () => postAsPartner(request, room, '收到您想了解的項目了，馬上為您整理。'))
}

function close(request: Request) {
  const room = roomOf(request)
  // Set before the notice goes out, so a client that reloads on receiving it already sees status
  // 3. With no consultation for the room, lastOf refuses and nothing is posted.
  lastOf(request).isEnded = true
  // typeOf has no case for this attachment field, so the notice has Type 'text' and the process
  // number travels in Extras.
  postAsPartner(request, room, '諮詢已結束，謝謝您。', { PlatformConsultationProcessId: 3 })
}

export default {
  title: '平台諮詢',
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/PlatformConsultation/GetUserServicePlatformConsultation',
        scheme,
        query: { ServiceId: 'number' },
        answer(request) {
          const open = openConsultation(request)
          // 0 stands for no id. CanSetNewPlatformConsultation depends on the record alone, so it
          // stays false when the open consultation merely lacks its id.
          const id = open && open.lacks !== 'id' ? open.id : 0
          return {
            CanSetNewPlatformConsultation: !open,
            PlatformConsultationId: id,
            ChatRoomId: roomIdOf(request, open),
          }
        },
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultation/SetPlatformConsultation',
        scheme,
        body: {
          ServiceId: 'id',
          Name: 'text?',
          Phone: 'text',
          IsQuickConsultation: 'flag?',
          Note: 'text?',
          ChannelTypeList: 'list?',
          ContactMethodIdList: 'list?',
          ContactTimeIdList: 'list?',
          ConsultationQaList: 'list?',
        },
        answer: startConsultation,
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultationChatRoom/InfoExists',
        scheme,
        body: { PlatformConsultationId: 'number' },
        // An unknown id, or one of another asker, gives an empty ChatRoomId and not a refusal.
        answer(request) {
          const id = request.number('PlatformConsultationId')
          return {
            ChatRoomId: roomIdOf(
              request,
              consultationsOf(request).find((own) => own.id === id),
            ),
          }
        },
      },
      {
        method: 'GET',
        path: '/v2/PlatformConsultationChatRoom/GetRoomLastPlatformConsultationDetail',
        scheme,
        query: { RoomId: 'text' },
        answer: showLast,
      },
      {
        method: 'GET',
        path: '/PlatformConsultationChatRoom/GetConsumerTemplate',
        scheme,
        answer: () => ['想了解價格', '多久可以安排？', '請專人與我聯絡'],
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultationChatRoom/SendMessage',
        scheme,
        body: { RoomId: 'text', MessageId: 'id', Content: 'text' },
        answer: (request) => send(request, request.text('Content')),
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultationChatRoom/SendImage',
        scheme,
        body: { RoomId: 'text', MessageId: 'id', FormFile: 'file' },
        // The saved file's address becomes the attachment's Url, which makes the message an image.
        // Its text is null.
        answer: (request) => send(request, null, request.saveFile('FormFile')),
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultationChatRoom/ReplyPlatformConsultationQuestion',
        scheme,
        body: { PlatformConsultationId: 'id', AnswerList: 'list' },
        answer: reply,
      },
      {
        method: 'POST',
        path: '/v2/PlatformConsultationChatRoom/ClosePlatformConsultation',
        scheme,
        body: { RoomId: 'text' },
        answer: close,
      },
    ],
  },
} satisfies Area
