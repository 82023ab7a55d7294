/*
 * Pays a bill by transfer, either inside the e-wallet or by launching the bank's app with an
 * encrypted address. Both actions go through payNow, which asks, reads the bill again and then
 * lets payOnce run the callback for the chosen way. That callback calls begin just before it hands
 * over, and answers with a short outcome word. The actions turn the word into an alert, a step
 * back or another screen. They share one busy ref and one cooldown.
 */
import { ref, watch } from 'vue'
import { EnvConfig } from '@/base/env'
import { billEncryption } from '@/backend/endpoints/bills'
import { dataOf, LostWrite } from '@/backend/http'
import { $checkMembership } from '@/backend/session/membership'
import { usePlusPayStore } from '@/backend/store/plusPay'
import { isAppInstalled, launchApp } from '@/device/otherApps/otherApps'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $alert, alertAndWait } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { askBeforePaying, payOnce } from '@/shell/dialogs/sendOnce'
import { useAction } from '@/shell/page/useAction'
import { amountFact, useAgreement } from '@/shell/page/useAgreement'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from '../texts'
import { plusPay, WalletFailure } from '../wallet/plusPay'
import { amountBy, isPayable, paymentOf, type Bill } from './bill'
import type { BillHost } from './billHosts'
import { useBillStore } from './billStore'
import { markFact } from './billTexts'

const bankApp = 'com.esunbank'
const longestWalletAccount = 16

/**
 * The order of the tests matters: a LostWrite has to be caught before the WalletFailure test,
 * which would turn it into 'notStarted' although money may have moved. Status 13001 with error
 * 1302 gives 'needsSetUp', while 13001 without an error code counts as 0 and gives 'failed'. A
 * WalletFailure that never reached the SDK has no status code and ends as 'stopped'.
 */
export function transferOutcome(failure: unknown) {
  if (failure instanceof LostWrite) return 'unknown'
  if (!(failure instanceof WalletFailure) || failure.reason === 'noValue') return 'notStarted'
  if (failure.sdkStatusCode === 13002) return 'cancelled'
  if (failure.sdkStatusCode !== 13001) return 'stopped'
  return [1301, 1302, 1303].includes(failure.errorCode ?? 0) ? 'needsSetUp' : 'failed'
}

/** Hands a bill's transfer to the e-wallet or to the bank's app. One attempt at a time, so that nothing is paid twice. */
export function useBillTransfer(host: BillHost, wayId: number) {
  const page = usePageNavigation()
  const { isInFront } = usePageEvents()
  const busy = ref(false)
  const options = { busy, cooldown: 1000 }

  async function alertAndBack(content: Parameters<typeof alertAndWait>[0]) {
    if (await alertAndWait(content)) page.back()
  }

  const billStore = useBillStore()
  const wallet = usePlusPayStore()
  // Going back would lock the router against the page that a push is opening.
  const backAfterWallet = () => plusPay.wasDismissed() || page.back()
  // Set only once openWalletInstead has opened the wallet. The watcher then goes back when
  // PlusPayOpen turns false, and clears the flag first so that a later closing doesn't go back
  // again. After an ordinary transfer it stays false, and the outcome decides where to go.
  let leavesWithWallet = false
  watch(
    () => wallet.PlusPayOpen,
    (isOpen) => {
      if (isOpen || !leavesWithWallet) return
      leavesWithWallet = false
      backAfterWallet()
    },
  )

  /** Resolves to whether it has opened. If not, the wrapper has shown the reason. */
  const openWalletInstead = () =>
    plusPay.entrance('2').then(
      () => (leavesWithWallet = true),
      () => false,
    )

  const { stillAgreed } = useAgreement({
    async read({ id }: Bill) {
      const bill = await host.read(id)
      billStore.billDetail = bill // which leaves the page if a family member has paid it meanwhile
      return isPayable(bill) ? bill : t('General.NothingDue')
    },
    // The amount comes from the same amountBy(bill, wayId) as in transfer, so the figure listed
    // here is the one that is sent.
    facts: (bill) => [
      amountFact(t('BillMode.Amount'), amountBy(bill, wayId)),
      { label: t('BillMode.AtmVirtualAccount'), value: bill.account },
      markFact(bill),
    ],
  })

  /** Passes the bill as it is after the last question. */
  async function payNow<Outcome extends string>(shown: Bill, pay: (bill: Bill, begin: () => void) => Promise<Outcome>) {
    await askBeforePaying(paymentOf(shown))
    const bill = await stillAgreed(shown)
    // The wallet and the bank's app both pass 'transfer' as the way, so payOnce gets the same
    // description of the bill whichever of them is used.
    return payOnce({ ...paymentOf(bill), way: 'transfer' }, (begin) => pay(bill, begin))
  }

  async function transfer(bill: Bill, begin: () => void) {
    const { account, title } = bill
    const amount = amountBy(bill, wayId)
    // An account of 16 characters still goes through, one of 17 doesn't. On this path begin isn't
    // called, because the app itself sends no transfer.
    if (!account || account.length > longestWalletAccount || amount <= 0)
      return (await openWalletInstead()) ? 'leftAtBank' : 'stopped' // the user may transfer by hand there
    // A bill that is no longer in the store yields undefined, which the default turns into the old
    // amount, so the wallet stays open. With 3000 owed, a drop to 0 closes it and a rise doesn't.
    const stopWatching = watch(
      () => billStore.findBill(bill.origin, bill.id)?.owed,
      (owed = bill.owed) => owed < bill.owed && plusPay.forceDismissUI(), // somebody else has paid
    )
    // The wallet asks this after its notice and token request. An attempt that is stopped before
    // then, or whose page is covered by now, has therefore not begun for payOnce.
    function mayOpen() {
      if (isInFront.value) begin()
      return isInFront.value
    }
    try {
      // The watcher is created after awaits, so Vue doesn't stop it with the component. Left
      // running, it would also react to the drop in the debt that this very payment causes.
      await plusPay.goToTransfer(host.bankCode, account, amount, title, mayOpen).finally(stopWatching)
      return 'paid'
    } catch (failure) {
      const outcome = transferOutcome(failure)
      return outcome === 'cancelled' && plusPay.wasDismissed() ? 'leftAtBank' : outcome // by a push, maybe just after the transfer
    }
  }

  // Outcomes without a branch, such as 'unknown', 'stopped' and 'leftAtBank', end here without a
  // further message.
  const { run: goPlusPayPayment } = useAction(async (bill: Bill) => {
    if (!$checkMembership()) return membershipConfirm(true)
    const outcome = await payNow(bill, transfer)
    if (outcome === 'paid')
      // also if the page is gone
      return alertAndBack({
        alertTitle: t('BillMode.PlusPayPaymentSuccessTitle'),
        alertText: t('BillMode.PlusPayPaymentSuccessText'),
      })
    if (outcome === 'cancelled') return backAfterWallet
    if (outcome === 'needsSetUp' && isInFront.value) await openWalletInstead() // without a bank account, it can't pay
    if (outcome === 'notStarted') return () => $alert(t('PlusPay.PlusPayLoginStatusError'))
    if (outcome === 'failed')
      return () => alertAndBack({ alertTitle: t('BillMode.PayFail'), alertText: t('BillMode.PlusPayPaymentFailText') })
  }, options)

  const openStore = () =>
    openExternalLink(`${EnvConfig.OtherAppStoreUrl}?id=${bankApp}&hl=zh_TW`, { isShowConfirm: false })

  async function readCipherText({ id, origin: Origin }: Bill) {
    const { Cyphertext } = dataOf(await billEncryption(id, { Origin }))
    // Without this check the bank's app would be launched with "undefined" or nothing as its
    // transfer data.
    if (!Cyphertext) throw new Error('The answer has no cipher text')
    return Cyphertext
  }

  async function startBankApp(bill: Bill, begin: () => void) {
    const cipherText = await readCipherText(bill)
    // The user may have left during the request for the cipher text. Since begin comes after this
    // check, 'stopped' means that nothing was begun.
    if (!isInFront.value) return 'stopped'
    begin()
    const address = `esunlaunch://function=Transfer?info=${cipherText}&channel=dovrin`
    const { outcome } = await launchApp({ package: bankApp, address })
    // A launch only shows that the bank's app has opened, not that the transfer was made, so this
    // never answers 'paid'.
    return outcome === 'launched' ? 'leftAtBank' : 'notStarted'
  }

  const { run: goEsunBankApp } = useAction(async (bill: Bill) => {
    if (!(await isAppInstalled({ package: bankApp }))) return openStore
    const outcome = await payNow(bill, startBankApp)
    // The app was found before the questions, but its launch can still fail, and then the store
    // page is offered as well.
    if (outcome === 'notStarted') return openStore
    if (outcome === 'leftAtBank')
      return alertAndBack({
        alertTitle: t('BillMode.EsunAppAlertTitle'),
        alertText: t('BillMode.EsunAppAlertText'),
        confirmButton: t('BillMode.EsunAppAlertButton'),
      })
  }, options)

  return { busy, goPlusPayPayment, goEsunBankApp }
}
