/*
 * Takes a gift from its link to the member's account. getGift loads it and passes success to
 * receiveGift and failure to explainRefusal. canReceive then stands between loading and the gift
 * dialog, and nothing is exchanged until that dialog's button runs acceptGift. The exchange goes
 * through exchangeOnce, so its outcome is a received gift, undefined for a gift that arrived
 * without its response, or a failure. A Content carries the texts, target page and report of
 * either kind of gift to the closing dialog.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { timeOf } from '@/base/dates'
import {
  giftExchangeOfficialGift,
  giftGetOfficialGiftByGUID,
  type OfficialGift,
  type ReceivedGift,
} from '@/backend/endpoints/gifts'
import { dataOf, errorCode, isRefusal, LostWrite, type Id } from '@/backend/http'
import { $checkMembership } from '@/backend/session/membership'
import { writeOnce } from '@/backend/writeOnce'
import { $alert, $appUpdateConfirm, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { loginScreenOpen } from '@/shell/router/screens'
import PictureDialog from '@/shell/dialogs/PictureDialog.vue'
import { reportAll } from '@/shell/reports'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { activePage, openPage } from '@/shell/router/views'
import { t } from '../texts'

const fetchGiftData = (guid: string) => giftGetOfficialGiftByGUID(guid)

/**
 * A gift without tickets still sends ListTicketId, as an empty list.
 */
export const requestExchangeGift = (Guid: string, { ListTicket }: OfficialGift) =>
  giftExchangeOfficialGift({ Guid, ListTicketId: ListTicket?.map(({ Id }) => Id) ?? [] })

/** The first gift of the response's list. */
const first = <T>(gifts: T[]) => {
  // An empty list has to reject here. If exchangeGift resolved to undefined instead, acceptGift
  // would take it for a gift that arrived although its response was lost.
  if (!gifts[0]) throw new Error('There is no gift')
  return gifts[0]
}

export const fetchGift = (guid: string) => fetchGiftData(guid).then(dataOf).then(first)

export const exchangeGift = (guid: string, gift: OfficialGift) =>
  requestExchangeGift(guid, gift).then(dataOf).then(first)

/** Loads the gift that a link names and shows its dialog. */
export const getGift = (guid: string): Promise<void> =>
  whileWaiting(fetchGift(guid)).then(
    (gift) => receiveGift(guid, gift),
    (failure: unknown) => explainRefusal(failure, () => getGift(guid)),
  )

function explain(event: string, alertTitle: string, alertText: string) {
  void $firebaseLogEvent('錯誤提示', event)
  $alert({ alertTitle, alertText })
}

/**
 * Only a failure without a code offers a retry; a coded refusal is final. Codes other than the two
 * named ones are told as a gift that has ended.
 */
function explainRefusal(failure: unknown, retry: () => unknown) {
  // This is false for a failure that is no refusal, so the next check covers both that case and a
  // refusal without a code.
  const code = isRefusal(failure) && errorCode(failure)
  if (!code) void $errorAlert(retry)
  else if (code === 411006)
    explain('禮物_已被領走', t('OfficialGift.AlreadyTakenTitle'), t('OfficialGift.AlreadyTakenText'))
  else if (code === 411003)
    explain('禮物_尚未開始領取', t('OfficialGift.NotYetTakenTitle'), t('OfficialGift.NotYetTakenText'))
  else explain('禮物_已到期', t('OfficialGift.StopTakenTitle'), t('OfficialGift.StopTakenText'))
}

/**
 * Type 2 is known in any mode, type 1 only in modes 1 and 2. A missing mode counts as 0 and so
 * makes a type 1 gift unknown.
 */
const isKnownKind = ({ GiftTypeId, GiftTicketMode }: OfficialGift) =>
  GiftTypeId === 2 || (GiftTypeId === 1 && [1, 2].includes(GiftTicketMode?.Id ?? 0))

const shortestPrize = 11 * 60_000

/** A losing draw is a single coupon that expires before it could be used. */
function isBlank({ ListTicket }: OfficialGift) {
  // No ticket at all, or more than one, is never a blank.
  const [ticket, ...more] = ListTicket ?? []
  if (!ticket || more.length) return false
  // A coupon valid from 12:00 to 12:10 lasts 600,000 ms, less than 660,000, and is a blank. One
  // valid until 12:11 reaches the limit exactly and is a real prize.
  return timeOf(ticket.ValidDue) - timeOf(ticket.ValidStart) < shortestPrize
}

async function offerMembership() {
  const question = {
    confirmTitle: t('OfficialGift.BecomeMemberTitle'),
    confirmText: t('OfficialGift.BecomeMemberText'),
    confirmButton: t('OfficialGift.BecomeMemberConfirm'),
    cancelButton: t('OfficialGift.DiscardGift'),
  }
  // canReceive has returned false before this question is answered, so receiveGift doesn't resume
  // after a login.
  if (await $confirm(question)) await loginScreenOpen()
}

/** Whether the user can receive the gift. If not, a dialog tells them why. */
export function canReceive(gift: OfficialGift) {
  // The order decides which single dialog appears: a visitor is asked to join before the gift is
  // examined, and the coupon's times are compared only for a known kind. The dialogs aren't
  // awaited, so the answer comes back at once.
  if (!$checkMembership()) void offerMembership()
  else if (!isKnownKind(gift)) void $appUpdateConfirm()
  else if (isBlank(gift))
    $alert({ alertTitle: t('OfficialGift.ThanksForPatronage'), alertText: t('OfficialGift.KeepGoing') })
  else return true
  return false
}

function receiveGift(guid: string, gift: OfficialGift) {
  if (!canReceive(gift)) return
  const accept = () => {
    void $firebaseLogEvent('Alert_拆禮物', 'button_立即接收')
    return acceptGift(guid, gift)
  }
  showOverlay(PictureDialog, {
    picture: '/static/img/gift/new-gift@3x.png',
    title: t('OfficialGift.OpenGift'),
    text: [`${t('OfficialGift.GiveGift')}\n${t('OfficialGift.ClickToReceive')}`],
    actions: [{ text: t('OfficialGift.ReceiveGift'), run: accept }],
  })
}

/**
 * Used twice: writeOnce gets it to recognise an earlier receipt, and exchangeFailureAlert picks
 * its own text for it when it still comes back as a refusal.
 */
const alreadyReceived = 411005

/** Everybody receives a gift or a code once. Resolves to undefined if it arrived although the response was lost. */
export const receiveOnce = <Values extends unknown[], Gift>(
  subject: Parameters<typeof writeOnce<Values, Gift>>[0],
  exchange: (...values: Values) => Promise<Gift>,
) => writeOnce(subject, exchange, alreadyReceived)

/**
 * The subject depends on the guid alone, so repeated attempts at one gift share it, whatever the
 * loaded gift contains.
 */
const exchangeOnce = receiveOnce((guid) => `gift ${guid}`, exchangeGift)

export const exchangeFailureAlert = (code: number) =>
  code === alreadyReceived
    ? { alertTitle: t('OfficialGift.AlreadyHadTitle'), alertText: t('OfficialGift.AlreadyHadText') }
    : { alertTitle: t('OfficialGift.ReceiveFailureTitle'), alertText: t('OfficialGift.ReceiveFailureText') }

function acceptGift(guid: string, gift: OfficialGift): Promise<unknown> {
  // Stands in when no received gift is at hand. Its amount is a placeholder, so only its place,
  // page and label may be used. canReceive has let through types 1 and 2 only, hence anything but
  // 1 means points.
  const content = gift.GiftTypeId === 1 ? couponGift([]) : pointsGift(0)
  return whileWaiting(exchangeOnce(guid, gift)).then(
    (received) => (received ? showReceived(guid, received) : announce(content, [content.place])),
    async (failure: unknown) => {
      // Must come before the look at codes: it is unknown whether the gift arrived, so the member
      // is led to the page to look instead of being told that it failed.
      if (failure instanceof LostWrite) return (await offerToCheck(t('OfficialGift.SeeDetails'))) && showPlace(content)
      const code = isRefusal(failure) && errorCode(failure)
      // The retry starts the whole step again, including exchangeOnce and the waiting indicator.
      if (!code) return $errorAlert(() => acceptGift(guid, gift))
      if (code === alreadyReceived) void $firebaseLogEvent('錯誤提示', '禮物_重複領取')
      $alert(exchangeFailureAlert(code))
    },
  )
}

/** A gift's dialog texts, and the page where the member finds it. */
interface Content {
  name: string
  amount: number
  unit: string
  /**
   * A sentence saying where the gift was saved; it also serves alone as the dialog text when the
   * amount is unknown.
   */
  place: string
  page: 'myTickets' | 'myBonus'
  /**
   * Goes into the analytics event name only, never into the dialog.
   */
  label: string
  report: Record<string, string>
}

/**
 * Tickets 5 and 8 give the amount 2 and the report string `_5_8_`; no tickets give 0 and an empty
 * string.
 */
export const couponGift = (tickets: { Id: Id }[]): Content => ({
  name: t('OfficialGift.ServiceCoupon'),
  amount: tickets.length,
  unit: t('OfficialGift.Ticket'),
  place: t('OfficialGift.CouponSavedInAccount'),
  page: 'myTickets',
  label: '優惠券',
  report: { type: 'Ticket', ticketListString: tickets.length ? `_${tickets.map(({ Id }) => Id).join('_')}_` : '' },
})

export const pointsGift = (amount: number): Content => ({
  name: t('OfficialGift.Bonus'),
  amount,
  unit: t('OfficialGift.Point'),
  place: t('OfficialGift.PointSavedInAccount'),
  page: 'myBonus',
  label: 'Mobbo幣',
  report: { type: 'Bonus', bonusAmount: String(amount) },
})

/**
 * The name and report must follow the spread to replace those of the points gift. Unit, place,
 * page and label stay the same.
 */
export const enterpriseCoinGift = (amount: number): Content => ({
  ...pointsGift(amount),
  name: t('OfficialGift.EnterpriseBonus'),
  report: { type: 'EnterpriseCoin', bonusAmount: String(amount) },
})

/**
 * A received gift tells its kind in GiftType.Id, unlike the offered one with its GiftTypeId.
 * Callers must handle undefined, the result for an unknown kind.
 */
function contentOf({ GiftType, ListTicket, GiftBonus }: ReceivedGift) {
  if (GiftType.Id === 1) return couponGift(ListTicket ?? [])
  return GiftType.Id === 2 ? pointsGift(GiftBonus) : undefined
}

/** Three segments, of which the second, the amount, is bold. */
const giftText = ({ name, amount, unit, place }: Content) => [
  `${t('OfficialGift.Congratulations')}${t('OfficialGift.Marks[0]')}${name} `,
  String(amount),
  `${unit && ` ${unit}`}${t('OfficialGift.Marks[1]')}\n${place}`,
]

/** What was received; empty for an unknown kind. */
export function describeGift(received: ReceivedGift) {
  const content = contentOf(received)
  return content ? giftText(content) : []
}

const openedGift = () => ({ picture: '/static/img/gift/open-gift@3x.png', title: t('OfficialGift.GetGoodGift') })

/** Announces a gift without offering to leave the page. */
export const createExchangedGiftPopup = (content: Content) =>
  showOverlay(PictureDialog, {
    ...openedGift(),
    text: giftText(content),
    actions: [{ text: t('OfficialGift.ISee'), run: () => {} }],
  })

/**
 * An unknown kind is neither reported nor announced. Since the report is sent here, a gift whose
 * response was lost is announced without one.
 */
function showReceived(guid: string, received: ReceivedGift) {
  const content = contentOf(received)
  if (!content) return
  reportAll('receiveGift', { ...content.report, guid })
  announce(content, giftText(content))
}

const showPlace = ({ page }: Content) => openPage(page, { tab: '2' }, { inPlace: true })

/**
 * The text is separate from the content because after a lost response only the place can be told,
 * without an amount.
 */
function announce(content: Content, text: string[]) {
  const { page, label } = content
  const action = (text: string, event: string, open: () => unknown) => ({
    text,
    run() {
      void $firebaseLogEvent('Alert_獲得專屬好禮', `button_${event}_${label}`)
      open()
    },
  })
  showOverlay(PictureDialog, {
    ...openedGift(),
    text,
    actions: [
      action(t('OfficialGift.SeeDetails'), '查看詳情', () => showPlace(content)),
      // If that page is already open, reload it to show the gift.
      action(t('OfficialGift.ISee'), '我知道了', () => activePage() === page && showPlace(content)),
    ],
  })
}
