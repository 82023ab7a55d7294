/*
 * Creates the actions of one order page and shares them with its components through Vue's
 * injection. `provideOrderActions` has to run in the page's setup before a component below it
 * calls `useOrderActions`. The actions share one flag, switched by the page events, that tells
 * them whether the page is still shown.
 */
import { inject, provide, watch, type InjectionKey } from 'vue'
import { usePlusPayStore } from '@/backend/store/plusPay'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { useBuyAgain } from './again/useBuyAgain'
import { guestPurchaseRedirectCheck } from '../../guestOrder/guestOrder'
import { useSharing } from './more/useSharing'
import { usePickUp } from './parcels/usePickUp'
import { usePaying } from './paying/usePaying'
import type { OrderPage } from './useOrderDetail'

type OrderActions = ReturnType<typeof useActions>

const orderActions: InjectionKey<OrderActions> = Symbol('orderActions')

function useActions(page: OrderPage) {
  // A plain variable, not a ref: callers read its value at the moment they ask, and nothing
  // re-runs when it changes.
  let isShown = true
  const isHere = () => isShown
  const goBuyAgain = useBuyAgain(page, isHere)
  // Needs `goBuyAgain`, so that action is created first.
  const pickUp = usePickUp(page, isHere, goBuyAgain)
  const paying = usePaying(page, isHere)

  usePageEvents({
    pageBeforeIn: () => (isShown = true),
    pageBeforeOut() {
      // Cleared before the cleanup below, so that anything this sets off already finds the page
      // hidden.
      isShown = false
      pickUp.stop()
      paying.closePopups()
    },
  })

  // The wallet covers the congratulation of a guest who pays with it.
  watch(
    () => usePlusPayStore().PlusPayOpen,
    (isOpen) => isOpen || !isShown || void guestPurchaseRedirectCheck(page.orderId),
  )

  return {
    paying,
    goBuyAgain,
    shareService: useSharing(page, isHere),
    openLogisticsNotificationConfirm: pickUp.openLogisticsNotificationConfirm,
  }
}

/** What a member can do with the order. Called by the page; its components get the actions from `useOrderActions`. */
export function provideOrderActions(page: OrderPage) {
  const actions = useActions(page)
  provide(orderActions, actions)
  return actions
}

export function useOrderActions() {
  const actions = inject(orderActions)
  if (!actions) throw new Error('This component belongs on the order page')
  return actions
}
