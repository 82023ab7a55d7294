/*
 * Takes a filled cart through its sheets to a sent order. `onConfirmOrder` checks the opening and
 * pick-up times and opens the dining options or the terms; `onTermsAgree` records the facts just
 * accepted, `orderBy` settles a possible top-up, and `sendOrder` has those facts checked against
 * the present menu. The cart and dining option live in the shared store and the balances in
 * `order`, so both can change during a wait, and the steps read them again where that matters.
 */
import { reactive, ref } from 'vue'
import { joinTexts } from '@/base/data'
import { tableFoodClubhouseAndMenu, tableFoodFormOrderMode, tableFoodFormOrderSingle } from '@/backend/endpoints/meals'
import { dataOf, errorCode, LostWrite } from '@/backend/http'
import { showNotice } from '@/device/dialogs/notice'
import { pickFromList } from '@/device/dialogs/pickers'
import { $alert, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useAgreement, type Fact } from '@/shell/page/useAgreement'
import { linkTo } from '@/shell/router/views'
import { clubhouseTime, pickupTimeError } from '../clubhouseHours'
import { atPresentPrices } from '../menu/menuRules'
import { useOrderFoodStore, type DiningCartLine } from '../orderFood'
import { otherPointType, pointsText, pointTypeName } from '../mealPoints'
import { t } from '../texts'
import type { OrderFood } from '../useOrderFood'

const itemOf = (line: DiningCartLine) => ({
  MenuSettingId: line.menuSettingId,
  MenuPriceId: line.menuPriceId,
  GroupName: line.groupName,
  ItemName: line.itemName,
  ChooseName: line.chooseName,
  UnitPrice: line.unitPrice,
  Quantity: line.quantity,
  Chooses: line.chooses ?? [],
})

/**
 * `sendOrder` also looks for this code, to reload the balances before the alert works out the gap.
 */
const pointsShort = 409000
/**
 * Serves both as the `refusal` given to `sendOnce` and as a key of the error alerts, so the two
 * must stay equal.
 */
const notProcessed = 500000

export type Checkout = ReturnType<typeof useCheckout>

export function useCheckout(order: OrderFood) {
  const store = useOrderFoodStore()
  // One value for the three sheets, so two can't be open together. A sheet clears it only while it
  // still holds that sheet's name, so a late closing event can't shut the next one.
  const openSheet = ref<'diningOption' | 'total' | 'terms' | null>(null)

  // A picker that rejects gives null, which leaves the selected household as it was.
  async function onOpenHouseholdSheet() {
    const households = order.households.data
    const picked = await pickFromList({
      title: t('OrderFood.Buyer'),
      items: households.map(({ tabletId, householdLabel }) => ({ value: String(tabletId), text: householdLabel })),
      selected: String(order.selectedHousehold?.tabletId),
      done: t('General.Choose'),
    }).catch(() => null)
    if (picked !== null) store.selectedTabletId = picked
  }

  /** A pick-up time can pass while the user goes on choosing dishes, or reads the terms. Says so. */
  function requirePickupTime() {
    // Without a reserved time there is nothing that could have passed.
    const reserved = store.diningOption?.ReservationAtUtc
    if (!reserved) return true
    const { date, time } = clubhouseTime(store.clubhouseData, reserved)
    const error = pickupTimeError(store.clubhouseData, date, time, Date.now())
    if (error) $alert(error, () => (openSheet.value = 'diningOption'))
    return !error
  }

  function onConfirmOrder() {
    // The second check is skipped if the first one fails.
    if (!order.requireOpen() || !requirePickupTime()) return
    openSheet.value = store.diningOption ? 'terms' : 'diningOption'
  }

  function announceOrder(amount: number) {
    void showNotice({
      title: t('OrderFood.PushOrderTitle', { communityName: order.communityName }),
      message: t('OrderFood.PushOrderText', { amount }),
    })
    $alert(
      {
        alertTitle: t('OrderFood.OrderSentTitle'),
        alertText: t('OrderFood.OrderSentText'),
        confirmButton: t('OrderFood.GoToMyOrder'),
      },
      order.goMyOrder,
    )
  }

  /** The server can't recognise a repeated order, so the usual "try again" could charge the user twice. */
  async function warnOfUnconfirmedOrder() {
    if (await offerToCheck(t('OrderFood.GoToMyOrder'))) order.goMyOrder()
  }

  // Reads the store at each call, so calling it again after a price change gives the new facts to
  // compare with the old ones.
  const orderTerms = (): Fact[] => [
    ...store.cart.map((line) => ({
      label: t('OrderFood.OrderDetail'),
      value: joinTexts([line.itemName, `x${line.quantity}`]),
    })),
    { label: t('OrderFood.OrderTotal'), value: pointsText(store.cartTotal) },
  ]
  const topUpTerm = (): Fact => ({
    label: t('OrderFood.PointSupplement'),
    value: pointsText(order.payment.supplementAmount),
  })

  // `read` fetches the menu again, reprices the cart and builds the facts with the same functions
  // as the accepted ones. An unchanged order therefore gives identical labels and values.
  const { stillAgreed } = useAgreement({
    async read(shown: Fact[]) {
      // The facts carry no flag for a top-up, so it is recognised by its label. Only then do the
      // balances matter and get read again.
      const withTopUp = shown.some(({ label }) => label === topUpTerm().label)
      if (withTopUp) await order.households.readNow()
      const menu = dataOf(await tableFoodClubhouseAndMenu(order.comId)).Menu ?? null
      store.menuData = menu
      const cart = atPresentPrices(menu, store.cart)
      // `atPresentPrices` builds a new array every time, so contents are compared here. An
      // unchanged cart keeps its identity, by which `sendOrder` later recognises it.
      if (JSON.stringify(cart) !== JSON.stringify(store.cart)) store.cart = cart
      // Dishes that are no longer offered have been dropped by now, which can leave nothing to
      // order.
      if (!cart.length) return t('OrderFood.NoItems')
      return withTopUp ? [...orderTerms(), topUpTerm()] : orderTerms()
    },
    facts: (shown) => shown,
  })

  /** `withTopUp` is what the user has agreed to, even if the balances have changed since. */
  async function sendOrder(withTopUp: boolean, shown: Fact[]) {
    // Taken before the first wait, so a later change in the store doesn't alter the points or
    // dining option of this order.
    const { pointType, diningOption } = store
    const TabletId = order.selectedHousehold?.tabletId
    if (!store.cart.length || !diningOption || !TabletId) return
    const send = withTopUp ? tableFoodFormOrderMode : tableFoodFormOrderSingle
    // The check may reprice the cart, so both variables are assigned again after it.
    let { cart, cartTotal } = store
    const meal = {
      subject: `meal ${order.comId}`,
      title: t('OrderFood.Title'),
      page: linkTo('orderFoodMyOrders', { comId: order.comId }),
      spinner: true,
      refusal: notProcessed,
      async check() {
        await stillAgreed(shown)
        ;({ cart, cartTotal } = store)
      },
    }
    // A function, so the amount and items come from the cart as it stands when the body is built,
    // not from the one before the check.
    const body = () => ({
      TabletId,
      PriceType: pointType,
      ActualAmount: cartTotal,
      Items: cart.map(itemOf),
      Dining: diningOption,
      Note: '',
    })
    try {
      await sendOnce(
        meal,
        () => send(order.comId, body()),
        (sent) => {
          // A response without an id doesn't prove that the order was placed, so it must not count
          // as a success.
          if (!sent?.Id) throw new LostWrite('The response has no order id')
        },
      )
    } catch (error) {
      // The alert names the shortfall, so it needs the new balance.
      if (errorCode(error) === pointsShort) await whileWaiting(order.households.load())
      // Passed on so that `useAction` can choose the alert. The cart is not cleared, because the
      // lines below aren't reached.
      throw error
    }
    // Not awaited: clearing the cart and announcing the order needn't wait for the new balances.
    void order.households.load()
    // A table link may have started another order meanwhile.
    if (store.cart === cart) {
      // The tick for the top-up goes too, or it would carry over to the next order.
      store.cart = []
      store.diningOption = null
      store.isSupplementChecked = false
      store.step = 'menu'
    }
    // Uses the local total, since the store's cart may be empty by now.
    return () => announceOrder(cartTotal)
  }

  // Runs after `sendOrder` has reloaded the balances. A total of 120 against 100 points names a
  // gap of 20; with a gap of 0 or a failed reload, the text without an amount is used.
  function handleInsufficientPointsError() {
    const { gap } = order.payment
    $alert({
      alertTitle: t('OrderFood.PointInsufficientTitle'),
      alertText:
        gap && !order.households.failure
          ? t('OrderFood.PointInsufficientText', { pointType: order.pointTypeLabel, gap })
          : t('OrderFood.PointInsufficientUnknownGap'),
    })
  }

  const { run: submitOrder } = useAction(sendOrder, {
    errors: {
      [pointsShort]: handleInsufficientPointsError,
      400000: () => $alert(t('OrderFood.BusinessHoursAlert', { hours: t('OrderFood.OutsideBusinessHours') })),
      [notProcessed]: () => $alert(t('OrderFood.OrderProcessFailed')),
      unknown: warnOfUnconfirmedOrder,
    },
  })

  async function onTermsAgree() {
    if (openSheet.value !== 'terms') return // a second tap while the sheet slides out
    openSheet.value = null
    // The facts are taken at the moment of agreement and stay the reference for the check before
    // sending.
    if (requirePickupTime()) await orderBy(orderTerms())
  }

  // Finds out whether a top-up is still needed and asks for it separately. With a total of 120 and
  // a balance of 100 the supplement is 20; if the reload shows 120 points, it is 0 and the order
  // goes out without the question.
  async function orderBy(shown: ReturnType<typeof orderTerms>): Promise<void> {
    // The family may have spent points meanwhile, and the server tops up whatever is missing.
    if (order.payment.supplementAmount) await whileWaiting(order.households.load())
    // No top-up is proposed on balances that couldn't be refreshed. The retry starts over with the
    // same accepted facts.
    if (order.payment.supplementAmount && order.households.failure) return $errorAlert(() => orderBy(shown))
    const { supplementAmount } = order.payment
    if (!supplementAmount) return submitOrder(false, shown)
    const question = {
      confirmTitle: t('OrderFood.SupplementConfirmTitle'),
      confirmText: t('OrderFood.SupplementConfirmText', {
        pointType: order.pointTypeLabel,
        targetType: order.pointTypeLabel,
        supplementType: pointTypeName(otherPointType(store.pointType)),
        supplementAmount,
      }),
      confirmButton: t('OrderFood.SupplementConfirmBtn'),
      cancelButton: t('General.Back'),
    }
    // Built before the question is answered, so the agreed amount is the one the dialog names,
    // even if the balances change while it is open.
    const agreed = [...shown, topUpTerm()]
    if (await $confirm(question)) await submitOrder(true, agreed)
  }

  const open = (sheet: typeof openSheet.value) => (openSheet.value = sheet)

  /** The `v-model:opened` of one of the three sheets, for `v-bind`. */
  const sheet = (name: NonNullable<typeof openSheet.value>) => ({
    opened: openSheet.value === name,
    'onUpdate:opened': (isOpen: boolean) => !isOpen && openSheet.value === name && open(null),
  })

  return reactive({ open, sheet, onOpenHouseholdSheet, onConfirmOrder, onTermsAgree })
}
