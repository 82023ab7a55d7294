/*
 * Prepares the ordering page of one community: it fills the shared order store with the clubhouse,
 * its menu and the kinds of points, reads the household's balances, and derives how they pay for
 * the cart. Entering first decides whether the stored order goes on or is cleared, then starts the
 * loads. The store outlives the page, so its `comId`, set here once the menu has arrived, tells
 * whose order it holds. Balances and top-up services load apart from the menu and reach `payment`
 * through computed values.
 */
import { computed, reactive, ref, watch } from 'vue'
import { recordsOf } from '@/base/data'
import { communityMainServiceServiceOpenStatus } from '@/backend/endpoints/communities'
import {
  tabletGetUserCommunityTablet,
  tabletPointGetTabletPoint,
  tabletPointPointTypeList,
} from '@/backend/endpoints/households'
import { tableFoodClubhouseAndMenu } from '@/backend/endpoints/meals'
import { dataOf, listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { hostWord } from '@/i18n/hostWords'
import { $alert } from '@/shell/dialogs/dialogs'
import { useLatestRequest, useLoad } from '@/shell/page/useLoad'
import { usePageEvents, type PageEvent } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { checkBusinessHours, getBusinessHoursText } from './clubhouseHours'
import { useOrderFoodStore } from './orderFood'
import { otherPointType, paymentOf, PointType } from './mealPoints'
import { t } from './texts'

/** The community services that allow a top-up. */
const TopUpService = { generalForCash: 61, cashForGeneral: 62 }

export type OrderFood = ReturnType<typeof useOrderFood>

/** Loads what the ordering page needs, and derives how the cart would be paid. */
export function useOrderFood(comId: string, tableNo?: string) {
  const app = useAppStore()
  const store = useOrderFoodStore()
  const page = usePageNavigation()
  const isHere = (id: Id) => String(id) === comId
  const community = computed(() => app.comInfo?.find(({ id }) => isHere(id)))
  /** Until then the store may hold the order of another ordering page. */
  const hasEntered = ref(false)
  const menu = useLatestRequest()

  // As text, because `tableNo` is a string and `loadData` looks it up with `includes`.
  const tables = computed(() => recordsOf(store.clubhouseData?.ClubhouseTables).map(({ TableNo }) => String(TableNo)))

  // The store is written after both requests have succeeded, so if either fails, the order stays
  // as it was.
  const loadData = () =>
    menu.send(
      () =>
        Promise.all([tableFoodClubhouseAndMenu(comId).then(dataOf), tabletPointPointTypeList(comId).then(listFrom)]),
      ([{ Clubhouse, Menu }, pointTypes]) => {
        store.clubhouseData = Clubhouse ?? null
        store.menuData = Menu ?? null
        store.pointTypes = pointTypes
        store.comId = comId
        if (!tableNo) return
        // `tables` derives from `store.clubhouseData`, so this check must follow that assignment.
        // An unknown table leaves the dining option unchanged.
        if (!tables.value.includes(tableNo)) return $alert(t('OrderFood.InvalidTableNo'))
        store.diningOption = { DiningOption: 1, TableNo: tableNo, ReservationAtUtc: null }
      },
    )

  // Joins the community's own households with their points. A household that has no entry among
  // the balances stays in the list, and `balanceOf` then gives 0 for it.
  async function readBalances() {
    const own = (community.value?.tabletList ?? []).map(String)
    const [rows, balances] = await Promise.all([
      tabletGetUserCommunityTablet().then(listFrom),
      tabletPointGetTabletPoint().then(listFrom),
    ])
    return rows
      .filter(({ id, tablet_id }) => isHere(id) && own.includes(String(tablet_id)))
      .map(({ tablet_id, tablet_note }) => ({
        tabletId: tablet_id,
        householdLabel: tablet_note || '',
        pointDetail: recordsOf(
          balances.find((row) => isHere(row.Com_id) && String(row.Tablet_id) === String(tablet_id))?.PointDetail,
        ),
      }))
  }
  const households = useLoad(readBalances, [], { immediate: false })

  // Returns the ids of the services that are ticked for this community; `payment` looks for the
  // one it needs among them.
  async function readTopUpServices() {
    const answer = dataOf(await communityMainServiceServiceOpenStatus({ ServiceIds: Object.values(TopUpService) }))
    return recordsOf(answer.ServiceOpenStatus)
      .filter(({ CommunityServices }) =>
        recordsOf(CommunityServices).some(({ ComId, IsCheck }) => isHere(ComId) && IsCheck),
      )
      .map(({ ServiceId }) => ServiceId)
  }
  const topUpServices = useLoad(readTopUpServices, [], { immediate: false })

  const loadBalances = () => Promise.all([households.load(), topUpServices.load()])

  function enter({ direction }: PageEvent) {
    if (!community.value) return page.toastAndBack(t('General.CommunityNotActivated'))
    const isBack = direction === 'backward'
    // The code of a table that is scanned during an order only changes the table.
    const keepsCart = store.comId === comId && (isBack || store.cart.length > 0)
    // This also empties `store.comId`, so `isLoaded` stays false until the new menu is in.
    if (!keepsCart) store.resetState()
    // A kept order loads its menu again, except on the way back from a later page. A cleared one
    // loads it unless the phone is offline, when the page is left instead.
    if (keepsCart ? !isBack : !page.backIfOffline()) void loadData()
    hasEntered.value = true
    void loadBalances()
  }

  usePageEvents({
    pageBeforeIn: enter,
    pageBeforeOut: menu.cancel,
    // Leaving backwards ends the order. Going on to a further page keeps it for the return.
    pageAfterOut: ({ direction }) => direction === 'backward' && store.resetState(),
  })

  // Falls back to the first household if none is selected or the selected one isn't in the list;
  // undefined while the list is empty.
  const selectedHousehold = computed(
    () =>
      households.data.value.find(({ tabletId }) => String(tabletId) === String(store.selectedTabletId)) ??
      households.data.value[0],
  )

  // Kinds of points count from 1 by their position in the list, so 1 reads element 0. A missing
  // kind, household or entry counts as 0 points.
  function balanceOf(pointType: number) {
    const type = store.pointTypes[pointType - 1]
    const entry = type && selectedHousehold.value?.pointDetail.find(({ pt_id }) => String(pt_id) === String(type.pt_id))
    return Number(entry?.point) || 0
  }

  // The service that must be open depends on the kind being paid with: general points look for 62,
  // cash points for 61.
  const payment = computed(() =>
    paymentOf({
      cartTotal: store.cartTotal,
      currentPoint: balanceOf(store.pointType),
      oppositePoint: balanceOf(otherPointType(store.pointType)),
      isSupplementAllowed: topUpServices.data.value.includes(
        store.pointType === PointType.general ? TopUpService.cashForGeneral : TopUpService.generalForCash,
      ),
      isSupplementChecked: store.isSupplementChecked,
    }),
  )
  // Clears the tick when the supplement stops covering the cart, so that it isn't still set if the
  // supplement covers it again later.
  watch(
    () => payment.value.canFullySupplement,
    (canCover) => canCover || (store.isSupplementChecked = false),
  )

  /** Says so if the clubhouse is closed. */
  function requireOpen() {
    // One instant serves both calls, so the check and the hours in the message can't fall on
    // different sides of a closing time.
    const now = Date.now()
    const isOpen = checkBusinessHours(store.clubhouseData, now)
    if (!isOpen) $alert(t('OrderFood.BusinessHoursAlert', { hours: getBusinessHoursText(store.clubhouseData, now) }))
    return isOpen
  }

  function onNextStep() {
    // A total of 0 stays on the menu without a message; the opening hours are checked after that.
    if (!store.cartTotal || !requireOpen()) return
    store.step = 'checkout'
    void loadBalances() // the office may have topped them up
  }

  // `reactive` unwraps the refs, so users read `orderFood.payment` without `.value`.
  return reactive({
    comId,
    communityName: computed(() => community.value?.community ?? ''),
    isLoaded: computed(() => hasEntered.value && store.comId === comId),
    failure: menu.failure,
    // Reads the balances again too, although `failure` covers just the menu.
    retry: () => Promise.all([loadData(), loadBalances()]),
    tables,
    households,
    loadBalances,
    selectedHousehold,
    pointTypeLabel: computed(() => hostWord(store.pointTypes[store.pointType - 1]?.pointName ?? '')),
    payment,
    requireOpen,
    onNextStep,
    goMyOrder: () => page.open('orderFoodMyOrders', { comId }),
  })
}
