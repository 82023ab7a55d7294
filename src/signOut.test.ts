/*
 * Checks what a sign-out leaves behind in the Pinia stores. The first test finds the stores
 * through their source files, notes each field's initial value, overwrites them all and signs out;
 * the fields that then differ from their start must be exactly those in `shared`. A new store
 * field therefore has to be reset by the sign-out or listed there. The second test covers the
 * order draft, which is cleared through another store.
 */
import { readFileSync } from 'node:fs'
import type { StoreGeneric } from 'pinia'
import { expect, it, vi } from 'vitest'
import { $logout } from './backend/session/signOut'
import { useAppStore } from './backend/store/appStore'
import { useOrderDraftStore } from './homeservice/parts/orderDraft'

/** The fields that the next member may see as they are. */
const shared = [
  // of the phone
  'fontSizeRatio brightnessVal onLineType PushNotificationOpen GPSPosition registerDeviceCheck renewDeviceCheck',
  'renewDeviceStatus isInfobipInit Statusbar portalButtonPosition adModalStatus activityMascotStatus',
  // of its homes
  'comInfo communityId communityPoc myCommunityUnread informationStationUnread isUnreachable edition',
  'constructionList constructionMainId isCooperationTheme cooperationIcons',
  // the same for everybody
  'cityAreaData serviceCityAreaData resourceData zoduzavoInvoiceData systemMaintenance firebaseUpdateData',
  'firebaseNoticeData PlusPayNoticeData tappayAlertSaveTime',
  // what is on the screen, or about to be
  'viewName loginPageOpen servicePageOpen backButtonPrevent termsAgreementVisible guidePageVisible builderSplash',
  'isScannerOpen isGlobalPortalOpen checkIsNPSPopupOpen isPageUseParam openProcessPopup openTabletAndLogin',
  'shownBrowsers admobShow PlusPayOpen',
  // a visitor's, and what a link or a web page has brought for whoever goes on
  'loginType memberAuthRedirect serviceReferral',
].flatMap((names) => names.split(' '))

const modules = import.meta.glob<Record<string, unknown>>(['./**/*.ts', '!./**/*.test.ts'])
/**
 * Pinia puts `$id` on the function that `defineStore` returns, which tells it from a module's
 * other exports.
 */
const isStore = (value: unknown): value is () => StoreGeneric => typeof value === 'function' && '$id' in value

async function allStores() {
  // Reading the source first avoids importing every module, with its side effects, just to look
  // for stores.
  const defining = Object.entries(modules).filter(([path]) =>
    readFileSync(`src/${path}`, 'utf8').includes(' defineStore('),
  )
  const loaded = await Promise.all(defining.map(([, load]) => load()))
  return loaded.flatMap((module) => Object.values(module).filter(isStore)).map((useStore) => useStore())
}

function fill({ $state }: StoreGeneric) {
  for (const [name, value] of Object.entries($state)) {
    // The functions are there for code that closes or stops what a field holds; JSON leaves them
    // out of the comparison.
    const former = { owner: 'the former member', close: () => {}, stop: () => Promise.resolve() }
    $state[name] = Array.isArray(value) ? [former] : former
  }
}

it("a sign-out resets every field of the stores that is the member's", async () => {
  vi.stubGlobal('reportError', () => {}) // no router runs here that could close the screens
  const stores = await allStores()
  // `text` is a function because it is read twice, before the fill and after the sign-out.
  const fields = stores.flatMap(({ $state }) =>
    Object.keys($state).map((name) => ({ name, text: () => JSON.stringify($state[name]) })),
  )
  const before = fields.map(({ text }) => text())
  stores.forEach(fill)
  // Not awaited, so a field that is reset only later counts as left.
  $logout()
  const left = fields.filter(({ text }, index) => text() !== before[index]).map(({ name }) => name)
  // Fails both ways: for a field left but not listed, and for a listed one that was reset. A name
  // left in two stores must be listed twice.
  expect(left.sort()).toEqual(shared.sort())
})

it('clears the order with the service that it is for', () => {
  const draft = useOrderDraftStore()
  fill(draft)
  useAppStore().clearServiceDataAllData()
  expect(draft).toMatchObject({ orderData: null, orderConfirmData: null, orderDetail: null })
})
