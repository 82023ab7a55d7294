import { EnvConfig } from '@/base/env'
import { startOfDay, timeOf } from '@/base/dates'
import type { MemberComponent } from '@/backend/serverDriven'
import { describedIn, itemsOf } from '../records'

interface Campaign {
  CampaignId: number
  LaunchStartAt: string
  ReactStartAt: string
  ReactDueAt: string
  ReactionNumber: number
  TargetNumber: number
}

export type Reactions = Partial<Record<string, Pick<Campaign, 'ReactionNumber' | 'TargetNumber'>>>

function wishOf(card: MemberComponent, campaign: Campaign, now: number) {
  const due = timeOf(campaign.ReactDueAt)
  const isFuture = timeOf(campaign.LaunchStartAt) < now && now < timeOf(campaign.ReactStartAt)
  const status = isFuture ? 'future' : now > due ? 'past' : 'now'
  const count = isFuture ? 0 : campaign.ReactionNumber || 0
  const percent = campaign.TargetNumber > 0 ? Math.floor((count * 100) / campaign.TargetNumber) : 0
  const showsDeadline = status === 'now' && percent < 100 && !Number.isNaN(due)
  return {
    card: { ...card, ...campaign },
    status,
    count,
    percent,
    /** Calendar days until the wish closes, while it is open and short of its target. */
    daysLeft: showsDeadline ? (startOfDay(due) - startOfDay(now)) / 86_400_000 : undefined,
    isLively: status === 'now' || percent >= 100,
  }
}

export type Wish = ReturnType<typeof wishOf>

/** The wishes of a section, with newer `reactions` by campaign. A card without a readable campaign is skipped. */
export const reactionList = (section: MemberComponent, now: number, reactions: Reactions = {}) =>
  itemsOf(section).flatMap((card) =>
    describedIn<Campaign>(card.Description?.slice(0, 1)).map((campaign) =>
      wishOf(card, { ...campaign, ...reactions[campaign.CampaignId] }, now),
    ),
  )

type Prefill = Partial<Record<'community' | 'name' | 'phone' | 'email', string>>

/** The wish forms, and the query key of each of their fields. */
const forms: { address: string; keys: Required<Prefill> }[] = [
  {
    address: EnvConfig.GathrinFormUrl,
    keys: { community: 'entry.586871512', name: 'entry.867813875', phone: 'entry.585482586', email: 'entry.863246582' },
  },
  {
    address: EnvConfig.SGathrinFormUrl,
    keys: {
      community: 'entry.81164403',
      name: 'entry.1120412293',
      phone: 'entry.1453181049',
      email: 'entry.1082691632',
    },
  },
]

function fillForm(address: string, values: Prefill) {
  const [page = ''] = address.split(/[?#]/)
  const withoutScheme = (url: string) => url.replace(/^\w+:\/\//, '')
  const form = forms.find((known) => withoutScheme(known.address) === withoutScheme(page))
  const fields = Object.entries(form?.keys ?? {}) as [keyof Prefill, string][]
  return address.replace(/([?&])([^=&#]+)(=[^&#]*)?/g, (pair, separator: string, key: string) => {
    const [field] = fields.find(([, known]) => known === key) ?? []
    const value = field && values[field]
    return value === undefined ? pair : `${separator}${key}=${encodeURIComponent(value)}`
  })
}

/** Fills in the fields that a link to a wish form asks for. The link may also be the target of a link rule. */
export function prefillWishForm(path: string, values: Prefill) {
  if (!path.startsWith('app://linkRule?')) return fillForm(path, values)
  return path.replace(/([?&]link=)([^&]*)/, (pair, key: string) => {
    const link = new URLSearchParams(pair.slice(1)).get('link') ?? ''
    const filled = fillForm(link, values)
    return filled === link ? pair : key + encodeURIComponent(filled)
  })
}
