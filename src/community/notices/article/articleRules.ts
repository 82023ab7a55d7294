import { timeOf } from '@/base/dates'
import type { Article } from '@/backend/endpoints/homeContent'

export function articleState(
  { DueDate, IsCheck, Discussion }: Pick<Article, 'DueDate' | 'IsCheck' | 'Discussion'>,
  now: number,
) {
  if (now > timeOf(DueDate)) return 'expired'
  if (IsCheck > 0) return 'published'
  if (Discussion) return 'expired'
  return IsCheck === 0 ? 'removed' : 'missing'
}

/** Some articles store their HTML as a JSON string. */
export function articleHtml(content: string | null) {
  try {
    const decoded: unknown = JSON.parse(content ?? '')
    if (typeof decoded === 'string') return decoded
  } catch {
    // plain HTML
  }
  return content ?? ''
}

export interface ArticleLink {
  /** A link rule's number. Older articles leave it empty. */
  code: string
  params: string
}

const codesByPrefix = new Map([
  ['serviceCommodityIntro', '13'],
  ['zoduzavo', '21'],
])

/** Fills in the code of a link that has none. Undefined if the link leads nowhere. */
export function resolveLink({ code, params }: ArticleLink): ArticleLink | undefined {
  if (code) return { code, params }
  if (params.includes('http')) return { code: '6', params }
  const [prefix = '', value = ''] = params.split('-')
  const known = codesByPrefix.get(prefix)
  return known ? { code: known, params: value } : undefined
}

const inputsIn = (element: Element | null) => [...(element?.querySelectorAll('input') ?? [])]

/** A picture can't hold inputs, so they stand beside it: a pair for each picture, or one pair for all. */
function inputsBeside(marked: Element) {
  const parent = marked.parentElement
  if (!parent) return []
  const isInOtherLink = (input: Element) => input.closest('.unscalableView, a')?.contains(marked) === false
  const inputs = inputsIn(parent).filter((input) => !isInOtherLink(input))
  const place = [...parent.querySelectorAll(':scope > img.unscalableView')].indexOf(marked)
  return place > 0 && inputs.length > place * 2 ? inputs.slice(place * 2) : inputs
}

/** The link at a tapped element. Editors store its code and parameter in two hidden inputs. */
export function codedLinkAt(target: Element): ArticleLink | undefined {
  const opensPhotoViewer = target.matches('img:not(.unscalableView)') && !target.closest('a')
  if (opensPhotoViewer) return undefined
  const marked = target.closest('.unscalableView')
  const candidates = [
    target.firstElementChild?.matches('input[type=hidden]') ? inputsIn(target) : [],
    inputsIn(marked),
    inputsIn(target.closest('a')),
    marked ? inputsBeside(marked) : [],
  ]
  const [code, params] = candidates.find((inputs) => inputs.length) ?? []
  return code && { code: code.value, params: params?.value ?? '' }
}
