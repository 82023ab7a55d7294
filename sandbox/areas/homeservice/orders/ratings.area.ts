/*
 * Takes the buyer's rating of a finished order and gives it back as a score with its reply and as
 * a list of pictures, next to the photos of the work itself. The rating lives on the order, and
 * the handlers that deal with an order look it up as the device's own. A new rating passes every
 * check before it is stored, so a refusal leaves the order untouched. A score carries the order's
 * id, which is also what the picture request has to send.
 */
import type { OrderScore } from '../../../../src/backend/endpoints/ratings.ts'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { addPoints } from '../../../world/memberLedger.ts'
import { findOwnOrder, isDone } from '../../../world/orders.ts'
import { findService } from '../../../world/services.ts'
import { dateText } from '../../../world/world.ts'
import { ratingSamples } from './moreSamples.ts'
import { retiredTag, scoreTags } from './scoreTags.ts'
import { photosOf, templateOf, workPhotoFiles } from './workPhotos.ts'

interface SentPhoto {
  IsAfter: boolean
  FilePath: string
}

function rate(request: Request) {
  const { world, device, number, text, value, fileUrl } = request
  const order = findOwnOrder(world, device, number('order_id'))
  const score = number('score')
  // Tags and photos are optional, and a missing list counts as an empty one.
  const tags = ((value('order_score_tag_list') ?? []) as { TagName: string }[]).map(({ TagName }) => TagName)
  const photos = (value('order_picture_list') ?? []) as SentPhoto[]
  if (!isDone(order)) throw new Refusal(400000, '服務完成後才能評價')
  // Only a rating with a note is final. A buyer who first gives just a score may rate again, and
  // the new rating replaces the old one.
  if (order.rating?.note) throw new Refusal(409000, '這筆訂單已經評價過')
  if (!Number.isInteger(score) || score < 1 || score > 5) throw new Refusal(400000, '評分必須是 1 到 5')
  // Looks for 09 and eight more digits anywhere in the note, so 0912345678 is refused in the
  // middle of a sentence too.
  if (/09\d{8}/.test(text('note'))) throw new Refusal(401011, '評價內容請勿包含電話號碼')
  if (tags.includes(retiredTag)) throw new Refusal(401012, `「${retiredTag}」標籤已停用，請重新選擇標籤`)
  // A photo must have the address of one of the sandbox's own picture files, in exactly the form
  // that fileUrl gives. An empty list passes.
  const known = Object.keys(workPhotoFiles).map(fileUrl)
  if (!photos.every(({ FilePath }) => known.includes(FilePath))) throw new Refusal(500020, '找不到評價照片')

  order.rating = { at: Date.now(), score, note: text('note'), tags, photos }
  // Points are given only for a rating with a note. As such a rating can't be replaced, an order
  // earns them at most once.
  const bonus = text('note') ? order.customerOrder?.ServiceFullScoreBonus : 0
  if (bonus) addPoints(world, order.memberId, bonus, '完整評價回饋')
}

function listScores({ world, device, number }: Request): OrderScore[] {
  const { id, rating } = findOwnOrder(world, device, number('order_id'))
  // An order without a rating is not an error and gives an empty list.
  if (!rating) return []
  // A reply has no time of its own and is dated 86,400,000 milliseconds, or one day, after the
  // rating.
  return [
    {
      score_id: id,
      score: rating.score,
      score_datetime: dateText(rating.at),
      note: rating.note,
      OrderScoreTagList: rating.tags.map((TagName) => ({ TagName })),
      reply_detail: rating.reply ? [{ reply_time: dateText(rating.at + 86_400_000), reply_content: rating.reply }] : [],
    },
  ]
}

function listScorePictures({ world, device, number, fileUrl }: Request) {
  // Paths that start with a slash are turned into full addresses; others, such as the checked
  // addresses of a submitted rating, pass unchanged.
  const absolute = (path: string) => (path.startsWith('/') ? fileUrl(path) : path)
  // The score id is used as an order id, which works because listScores hands out the order's id
  // as the score's.
  const { rating } = findOwnOrder(world, device, number('OrderScoreId'))
  // Picture ids are positions counted from 1, so they are unique only within one order.
  return (rating?.photos ?? []).map(({ IsAfter, FilePath }, index) => ({
    OrderScorePictureId: index + 1,
    Url: absolute(FilePath),
    CompressedUri: absolute(FilePath),
    IsAfter,
  }))
}

function listWorkPhotos({ world, device, number, fileUrl }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  return photosOf(order, findService(order.serviceId).category, fileUrl)
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：評價與服務照片',
  files: workPhotoFiles,
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/Order/GetScoreTag',
        scheme,
        query: { ServiceTypeId: 'id', AllData: 'text' },
        // The answer is the full tag list, whatever the query asks for.
        answer: () => scoreTags,
      },
      {
        method: 'POST',
        path: '/Order/SetOrderScoreByTagAndPicture',
        scheme,
        body: {
          order_id: 'id',
          score: 'number',
          note: 'text?',
          order_score_tag_list: 'list?',
          order_picture_list: 'list?',
        },
        answer: rate,
      },
      { method: 'GET', path: '/Order/GetOrderScore', scheme, query: { order_id: 'id' }, answer: listScores },
      {
        method: 'GET',
        path: '/Order/GetOrderScorePicture',
        scheme,
        query: { OrderScoreId: 'id' },
        answer: listScorePictures,
      },
      {
        method: 'GET',
        path: '/OrderSendJob/PictureStructureV2/Order/{OrderId}/Images',
        scheme,
        answer: listWorkPhotos,
      },
      {
        method: 'GET',
        path: '/OrderSendJob/Service/{serviceId}/ServicePictureTemplate',
        scheme,
        answer: ({ number }) => ({ Structure: templateOf(findService(number('serviceId')).category) }),
      },
    ],
  },
  samples: ratingSamples.map(({ id, title }) => ({
    title: `評價：${title}`,
    address: `/service/serviceRating/${id}`,
    as: 'yijun',
  })),
  // Inputs that lead to the two refusals in rate which depend on the content of the note and the
  // tags.
  codes: () => [
    { code: '0912345678', about: '評價內容有電話號碼：被拒絕' },
    { code: retiredTag, about: '評價標籤：已停用，要重新選擇' },
  ],
} satisfies Area
