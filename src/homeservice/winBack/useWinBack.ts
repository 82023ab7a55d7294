/*
 * Offers help or a gift in sheets that appear when a user is about to leave. The popup functions
 * describe a sheet as data and hand it to `show`, which opens the overlay, holds the back button,
 * logs, waits for the index of the tapped button and runs that button's step. The gift path
 * fetches a gift, offers it, exchanges it and then shows what was received. The module-level
 * `closeOpenSheet` is shared by all callers, so one sheet replaces another, while the gift flags
 * belong to a single `useWinBack` call.
 */
import { onScopeDispose } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep } from '@/base/data'
import type { OfficialGift, ReceivedGift } from '@/backend/endpoints/gifts'
import { ApiFailure, errorCode, LostWrite } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import { onSignOut } from '@/backend/store/state'
import { defineTexts } from '@/i18n/messages'
import { canReceive, describeGift, exchangeFailureAlert, exchangeGift, fetchGift } from '@/navigation/flows/gifts'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { usePageEvents } from '@/shell/page/usePageEvents'
import mobbo from '@/ui/illustrations/mobbo.svg'
import { goLineAdd } from '../lineAccounts'
import WinBackSheet from './WinBackSheet.vue'
import zhTW from './zhTW.json'

const { t } = defineTexts(zhTW)

type Step = () => unknown
/** Called with both arguments when the gift is declined, and without any after a refused exchange. */
type GiftDone = (kind?: 'ReceiveGift', shouldRecord?: boolean) => unknown

interface Sheet {
  picture: string
  title: string
  text: string | string[]
  /** The analytics label of its opening. */
  event?: string
  buttons: { text: string; event?: string; run?: Step }[]
}

/**
 * Waited out between the tap on the offer and the exchange, because `show` has only just told the
 * offer's sheet to close.
 */
const sheetClosingTime = 400

let closeOpenSheet: Step | undefined
// Registered once for the module. The variable is read at sign-out, so whichever sheet is open
// then gets closed.
onSignOut(() => closeOpenSheet?.())

/** The sheets that offer help or a gift to a user who is leaving a service. They close when the page is left. */
export function useWinBack(
  pageName: '商品頁' | '服務選擇頁',
  regainServiceData: () => Partial<Pick<Service, 'service_id' | 'service_title'>> | null | undefined,
) {
  const store = useAppStore()
  // False from the tap until the exchange has settled, so a second call in between returns without
  // exchanging again.
  let giftCanClick = true
  /** Set once a dialog has said so. Repeating it on every back press would trap the user on the page. */
  let isGiftUnavailable = false
  let closeOwnSheet: Step | undefined
  const { isInFront } = usePageEvents({ pageBeforeOut: () => closeOwnSheet?.() })
  // Covers a scope that ends without the page event. With `true`, Vue doesn't warn if there is no
  // active scope.
  onScopeDispose(() => closeOwnSheet?.(), true)

  // Reads the service at the moment of logging. '諮詢引導' on '商品頁' for service 7 titled 'A' gives
  // '諮詢引導_商品頁_A_7'; missing service data leaves its places empty but keeps the underscores.
  function log(event?: string) {
    const { service_title, service_id } = regainServiceData() ?? {}
    if (event) void $firebaseLogEvent('挽留機制', [event, pageName, service_title, service_id].join('_'))
  }

  async function show({ event, buttons, ...content }: Sheet) {
    if (!isInFront.value) return
    // Must come before the new sheet takes over the shared variable and the back button;
    // afterwards the old sheet's `close` would do nothing.
    closeOpenSheet?.()
    const sheet = showOverlay<number>(WinBackSheet, { ...content, buttons: buttons.map(({ text }) => text) })
    const close = () => {
      // Makes `close` harmless when repeated or late: a sheet that has been replaced must not
      // release the back button that its successor holds.
      if (closeOpenSheet !== close) return
      closeOpenSheet = undefined
      store.backButtonPrevent = false
      // No button has the index -1, so with this answer no button event is logged and no step
      // runs.
      sheet.close(-1)
    }
    closeOpenSheet = closeOwnSheet = close
    store.backButtonPrevent = true
    log(event)

    const button = buttons[await sheet.closed]
    // Before the step, so that the step finds the back button released and may open a sheet of its
    // own.
    close()
    log(button?.event)
    await button?.run?.()
  }

  const createRegainLineAtPopup = (onLeave: Step) =>
    void show({
      picture: mobbo,
      title: t('ServiceRegain.LineAtTitle'),
      text: t('ServiceRegain.LineAtContent'),
      event: '諮詢引導',
      buttons: [
        { text: t('ServiceRegain.LineAtConfirm'), event: 'button_line@', run: () => goLineAdd() },
        { text: t('ServiceRegain.LineAtCancel'), event: 'button_離開', run: onLeave },
      ],
    })

  // Logs the same opening event as the LINE@ sheet; the first button's event is what tells the two
  // apart.
  const createRegainConsultationPopup = (onLeave: Step, onConsult: Step) =>
    void show({
      picture: mobbo,
      title: t('ServiceRegain.ConsultationTitle'),
      text: t('ServiceRegain.ConsultationContent'),
      event: '諮詢引導',
      buttons: [
        { text: t('ServiceRegain.ConsultationConfirm'), event: 'button_服務諮詢', run: onConsult },
        { text: t('ServiceRegain.ConsultationCancel'), event: 'button_離開', run: onLeave },
      ],
    })

  // A failed fetch, or a gift already known to be unavailable, goes straight to `onFail`. Neither
  // callback is called if the page was left during the fetch, or the first time that the gift
  // turns out not to be receivable; the next attempt then reaches `onFail`.
  async function getRegainGift(guid: string, onDone: GiftDone, onFail: Step) {
    if (isGiftUnavailable) return void onFail()
    const gift = await whileWaiting(fetchGift(guid)).catch(() => null)
    if (!isInFront.value) return
    if (!gift) return void onFail()
    isGiftUnavailable = !canReceive(gift)
    if (isGiftUnavailable) return
    void show({
      picture: '/static/img/gift/new-gift@3x.png',
      title: t('ServiceRegain.OpenGiftTitle'),
      text: t('ServiceRegain.OpenGiftContent', { giftName: gift.Name }),
      event: '優惠挽留',
      buttons: [
        {
          text: t('ServiceRegain.OpenGiftConfirm'),
          event: 'button_領取',
          run: () => exchangeRegainGift(guid, gift, onDone),
        },
        { text: t('ServiceRegain.OpenGiftCancel'), event: 'button_放棄領取', run: () => onDone('ReceiveGift', true) },
      ],
    })
  }

  async function exchangeRegainGift(guid: string, gift: OfficialGift, onDone: GiftDone) {
    if (!giftCanClick) return
    giftCanClick = false
    try {
      await $sleep(sheetClosingTime)
      showReceived(await exchangeGift(guid, gift))
    } catch (error) {
      if (!isInFront.value) return
      // It isn't known whether the exchange went through, so this case offers no retry.
      if (error instanceof LostWrite) return void reloadToCheck(t('ServiceRegain.GiftUnconfirmed'))
      // A refusal with HTTP 200 gets the general error dialog, like an outage, so the user stays on the page.
      const code = error instanceof ApiFailure && error.status > 200 && error.status < 500 && errorCode(error)
      // Reached for a status from 201 to 499 with an error code. A 400 with a code ends in
      // `onDone` after the alert, if the page is still in front; a 500 gets the dialog that can
      // retry.
      if (code) $alert(exchangeFailureAlert(code), () => isInFront.value && onDone())
      else void $errorAlert(() => exchangeRegainGift(guid, gift, onDone))
    } finally {
      // The error dialog isn't awaited, so the flag is true again by the time its retry calls this
      // function.
      giftCanClick = true
    }
  }

  // Has no events and no step: its button just closes it, and a successful exchange never calls
  // `onDone`.
  const showReceived = (received: ReceivedGift) =>
    void show({
      picture: '/static/img/gift/open-gift@3x.png',
      title: t('ServiceRegain.ConfirmGiftTitle'),
      text: describeGift(received),
      buttons: [{ text: t('ServiceRegain.ConfirmGiftConfirm') }],
    })

  return { createRegainLineAtPopup, createRegainConsultationPopup, getRegainGift }
}
