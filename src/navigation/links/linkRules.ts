/*
 * Turns the numbered link rules of content into actions. linkRule looks up the number and hands
 * the rule its params and options. Most rules come from page, which splits the params into named
 * values for openPageCode; others open an address in the in-app browser or outside it, and the
 * retired ones only show a toast.
 */
import { $appUpdateConfirm, $showToast } from '@/shell/dialogs/dialogs'
import { openPage } from '@/shell/router/views'
import type { Entry, Trust } from '@/shell/webPages'
import { Browser } from '../browser/browser'
import { $exportUrlParam } from '../browser/disclosure'
import { openExternalLink } from '../browser/outsideLinks'
import { t } from '../texts'
import { openPageCode } from './targets'

interface WebOptions extends Entry, Trust {
  /** The title of the in-app browser. */
  title?: string
}

interface LinkRuleRequest extends WebOptions {
  /** An id, a web address, or two values with "/" between them. */
  params?: string
}

type Rule = (params: string, options: WebOptions) => unknown

const refuse = () => $showToast(t('Browser.InvalidLink'))

/**
 * Maps a link rule to a page code: with the names `region/type`, "3/7" gives region 3 and type 7. Takes the number of
 * required values.
 */
const page =
  (code: string, names = '', needed = 0): Rule =>
  (params, options) => {
    const name = names.split('/')
    // A single value isn't split, so a web address keeps its slashes.
    const values = name.length > 1 ? params.split('/') : [params]
    // With `region/type` and two needed values, "3/" has one filled value and "3/7/1" has three
    // parts, so both are refused. Missing optional values pass and become undefined.
    if (values.filter(Boolean).length < needed || values.length > name.length) return refuse()
    const named = Object.fromEntries(name.map((key, place) => [key, values[place]]))
    // `from` comes last so that the options can't replace it.
    return openPageCode(code, named, { ...options, from: 'content' })
  }

const retired = () => $showToast(t('Links.Retired'))

/**
 * Object.entries turns the numeric keys into strings, which is what linkRule looks up: "12" is
 * found, "012" is not.
 */
const rules = new Map<string, Rule>(
  Object.entries<Rule>({
    0: page('adDetail', 'id', 1),
    1: (address, options) => Browser(address, { ...options, backButton: false }),
    2: retired,
    3: retired,
    4: page('readingRoom'),
    5: retired,
    6: (address, options) => Browser(address, options),
    // Leaves the in-app browser out, so the title and other options are not used.
    7: (address) => (address ? openExternalLink(address) : refuse()),
    8: retired,
    9: retired,
    10: retired,
    11: retired,
    12: page('LS_A_Clist', 'region/type', 2),
    13: page('LS_A_Intro', 's_id', 1),
    // Prepares the address as rule 19 does, but opens it as an external link and refuses an empty
    // one.
    14: (address, options) => (address ? openExternalLink($exportUrlParam(address, options)) : refuse()),
    15: page('GSP_v2'),
    16: page('invoice'),
    // Opens its page directly, without a page code, and ignores the params and options.
    17: () => openPage('gasStationList'),
    18: page('mCard'),
    19: (address, options) => Browser($exportUrlParam(address, options), options),
    20: page('readingRoom', 'link'),
    21: page('easylife', 'tab/id', 1),
    // An empty tab becomes "0" before it reaches the page code.
    22: (tab, options) => page('myBonus', 'tab')(tab || '0', options),
    23: page('redeemCoupons', 'couponId'),
    24: page('LS_A_Option', 's_id', 1),
    25: page('appointedStore', 'keyword'),
    26: page('PlusPay', 'entrance'),
    27: page('intercom'),
    28: page('Ticket_GET', 'Guid', 1),
    29: page('quiz', 'quizId'),
    30: page('consultOption', 's_id', 1),
    31: page('invoice_v2'),
    32: page('invoice_v2_award'),
    33: page('Ann', 'ann_id'),
    34: page('quickConsultation', 's_id', 1),
    35: page('inviteFamily'),
    36: page('game', 'gameType/gameId'),
    37: page('vote', 'voteId'),
    38: page('LS_A_Mode', 's_mode', 1),
    39: page('campaign-banner', 'pageId'),
    40: page('profile'),
  }),
)

/** Follows a numeric link rule. An unknown number offers the app update. */
export async function linkRule(code: string, { params = '', ...options }: LinkRuleRequest = {}) {
  const follow = rules.get(code)
  await (follow ? follow(params, options) : $appUpdateConfirm())
}
