/*
 * Shows wishes as cards on the home page and records which phones support them. The wishes are
 * fixed, with times counted in days from now, so they keep their state whatever the date.
 * Reactions are kept by world and added to each wish's starting count, both on the cards and in
 * the reply to a reaction. Both routes pass through openWish, which decides whether a wish takes
 * reactions.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { inDays, zonedText } from '../../world/time.ts'
import { dateText } from '../../world/world.ts'
import { blocksFor, link, type Block } from './blocks.ts'
import type { Subject } from './homePictures.ts'

type Form = 'feature' | 'product'

interface Wish {
  id: number
  form: Form
  subject: Subject
  title: string
  line: string
  count: number
  target: number
  /** In days from now. */
  opens: number
  /**
   * Counted in days from now as well. With 0 the wish is open until the end of today, and a
   * negative number means it has closed.
   */
  due: number
  /** Listed as open, but the host refuses reactions. */
  isPaused?: boolean
}

// prettier-ignore
const wishes: Wish[] = [
  { id: 1, form: 'feature', subject: 'locker', title: '冷藏包裹櫃', line: '生鮮晚點領，也不怕退冰', count: 1286, target: 2000, opens: -9, due: 12 },
  { id: 2, form: 'feature', subject: 'books', title: '社區漂書角', line: '看完的書，留給下一位鄰居', count: 290, target: 1000, opens: -20, due: 0 },
  { id: 3, form: 'feature', subject: 'umbrella', title: '大廳愛心傘', line: '掃碼借傘，回家再還', count: 750, target: 500, opens: -5, due: 20 },
  { id: 4, form: 'feature', subject: 'car', title: '鄰居共乘', line: '同路上班，一起出發', count: 96, target: 800, opens: -3, due: 6, isPaused: true },
  { id: 5, form: 'feature', subject: 'tree', title: '頂樓菜園認養', line: '一戶一格，自己種菜', count: 12, target: 600, opens: 5, due: 35 },
  { id: 6, form: 'feature', subject: 'parcel', title: '管理室代寄包裹', line: '下樓就能寄', count: 1620, target: 1500, opens: -60, due: -14 },
  { id: 7, form: 'feature', subject: 'faucet', title: '工具借用站', line: '電鑽、梯子不必自己買', count: 320, target: 800, opens: -50, due: -7 },
  { id: 8, form: 'product', subject: 'fruit', title: '小農蔬果團購', line: '滿額成團，送到管理室', count: 164, target: 200, opens: -4, due: 3 },
  { id: 9, form: 'product', subject: 'filter', title: '濾心定期配', line: '到期前自動提醒', count: 58, target: 150, opens: -2, due: 18 },
]

/** The codes of the phones that have reacted, by wish. */
const reactionsIn = defineData(() => new Map(wishes.map(({ id }) => [id, new Set<string>()])))

/**
 * The starting count plus the phones that have reacted: two phones bring wish 1 from 1286 to 1288.
 */
const countOf = ({ world }: Request, { id, count }: Wish) => count + (reactionsIn(world).get(id)?.size ?? 0)

const formKeys = {
  feature: ['586871512', '867813875', '585482586', '863246582'],
  product: ['81164403', '1120412293', '1453181049', '1082691632'],
}

/**
 * Each key becomes an empty field in the form's query. The whole address is then encoded, because
 * its own ? and & would otherwise be read as parts of the app link around it.
 */
export function wishLink({ fileUrl }: Request, form: Form) {
  const query = formKeys[form].map((key) => `entry.${key}=`).join('&')
  const address = new URL(`/hosts/wish-forms/${form}?${query}`, fileUrl('/')).href
  return link('我要許願', `app://linkRule?linkType=6&link=${encodeURIComponent(address)}`)
}

/**
 * Cards are made for paused, coming and closed wishes too. Only the reaction routes turn those
 * away.
 */
export const wishCards = (request: Request, form: Form): Block[] =>
  wishes
    .filter((wish) => wish.form === form)
    .map((wish) => {
      // Goes to the app as JSON text inside Description. The launch is seven days before reactions
      // start, so wish 5, which opens in 5 days, was launched 2 days ago.
      const campaign = {
        CampaignId: wish.id,
        LaunchStartAt: zonedText(inDays(wish.opens - 7)),
        ReactStartAt: zonedText(inDays(wish.opens)),
        ReactDueAt: `${dateText(inDays(wish.due)).slice(0, 10)} 23:59:59`,
        ReactionNumber: countOf(request, wish),
        TargetNumber: wish.target,
      }
      // The title and line go into the query as written, so they must hold no & or #. URL encodes
      // their Chinese characters, and the next step encodes the result once more as a single
      // value.
      const page = new URL(`/hosts/wish-forms/about?title=${wish.title}&line=${wish.line}`, request.fileUrl('/')).href
      const path = `app://linkRule?linkType=6&link=${encodeURIComponent(page)}`
      // The fields after the spread replace those of the same name in the item.
      return {
        ...blocksFor(request).item('wide', wish.subject, wish.title, path, wish.line),
        ComponentId: wish.id,
        Description: [JSON.stringify(campaign)],
        Operations: [wishLink(request, form)],
      }
    })

/**
 * An unknown wish is refused as not found, before the check on whether it is open. Callers get the
 * live set, so adding to it changes the world.
 */
function openWish(request: Request) {
  const wish = wishes.find(({ id }) => id === request.number('campaignId'))
  const reactions = wish && reactionsIn(request.world).get(wish.id)
  if (!wish || !reactions) throw new Refusal(404000, '找不到這個許願')
  // Both end days count as open: wish 2, due in 0 days, is accepted, while wish 5, opening in 5,
  // and wish 7, due 7 days ago, are refused.
  if (wish.isPaused || wish.opens > 0 || wish.due < 0) throw new Refusal(400000, '不開放響應')
  return { wish, reactions }
}

export default {
  title: '首頁：許願',
  hosts: { 'wish-forms': site(`${import.meta.dirname}/wish-form.html`, '許願') },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3.0/Gathrin/Campaign/{campaignId}/ReactionExistence',
        scheme: 'CommunityUser',
        // Asking about a wish that isn't open is refused too, rather than answered with false.
        answer: (request) => ({ Existed: openWish(request).reactions.has(request.device.code) }),
      },
      {
        method: 'POST',
        path: '/v3.0/Gathrin/Campaign/{campaignId}/Reaction',
        scheme: 'CommunityUser',
        body: 'number',
        answer(request) {
          const { wish, reactions } = openWish(request)
          // A set holds each code once, so a phone that reacts again gets the same number back.
          // The code is added before counting, so the reply includes this reaction.
          reactions.add(request.device.code)
          return { ReactionNumber: countOf(request, wish), TargetNumber: wish.target }
        },
      },
    ],
  },
} satisfies Area
