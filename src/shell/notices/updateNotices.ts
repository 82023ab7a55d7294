import { isPageIn, type PageName } from '@/base/pagePaths'
import { storeText } from '@/base/storage'
import {
  noticeControlRef,
  type NoticeControl,
  type NoticeEntry,
  type UpdateNoticeEntry,
} from '@/backend/live/realtimeDatabase'
import { useAppStore } from '@/backend/store/appStore'
import { usePlusPayStore } from '@/backend/store/plusPay'
import { onSignOut } from '@/backend/store/state'
import { getDeviceInfo } from '@/device/deviceInfo'
import { showChoices } from '@/device/dialogs/dialogs'
import { openStorePage } from '@/device/openAddress'
import { $confirm, alertAndWait } from '../dialogs/dialogs'
import { frontView } from '../router/frontView'
import { backIn } from '../router/screens'
import { mayInterrupt, quietMoment } from './interruptions'
import { noticeFilter, plusPayFilter, updateFilter, type Reader } from './noticeFilters'
import { activePage, routerOf } from '../router/views'

const servicePages: PageName[] = ['serviceOption', 'serviceBooking', 'serviceCheckout']
const ignoredKey = 'noticeIgnoreVersion'

// These texts are Chinese in both languages.
const updateNow = '立即更新'
const later = '下次'
const neverAgain = '不再出現'

async function readerHere(): Promise<Reader> {
  const { version, comInfo, serviceData } = useAppStore()
  const page = activePage()
  const params = isPageIn(page, servicePages)
    ? { serviceId: serviceData.introData?.service_id }
    : routerOf('main').currentRoute.params
  const { osVersion } = await getDeviceInfo() // last, because the option page clears the service while it loads
  const ignoredVersion = localStorage.getItem(ignoredKey) ?? ''
  return { appVersion: version, systemVersion: osVersion, page, params, communities: comInfo ?? [], ignoredVersion }
}

/** Subscribes to update prompts and notices in the realtime database. Each change may show a dialog. */
export const triggerUpdateNotice = () => noticeControlRef.listen((control) => control && void take(control))

async function take({ update, notice, plusPay }: NoticeControl) {
  const store = useAppStore()
  store.firebaseUpdateData = update ?? []
  store.firebaseNoticeData = notice ?? []
  changes++
  usePlusPayStore().PlusPayNoticeData = plusPayFilter(plusPay, await readerHere()) ?? null
  await showNotice()
}

/** Shows the notice for the page that has just opened, if there is one. */
export const showPageNotice = () => showNotice('page')

let isOpen = false
let changes = 0
// A sign-out closes all dialogs, but these are for everybody: an open one is shown again.
onSignOut(() => changes++)

/** Shows one dialog at a time; changes that arrive meanwhile are handled after it closes. */
async function showNotice(mode?: 'page') {
  if (isOpen) return
  isOpen = true
  const changesBefore = changes
  if (!mayInterrupt()) await quietMoment() // a page clears what its notices are chosen by while it loads
  const isForced = await showMostUrgent(mode).finally(() => (isOpen = false))
  // A forced update reopens its dialog until it is withdrawn.
  if (isForced || changes > changesBefore) await showNotice()
}

/** An update prompt takes priority over a notice. */
async function showMostUrgent(mode?: 'page') {
  const reader = await readerHere()
  const { firebaseUpdateData, firebaseNoticeData } = useAppStore()
  const update = updateFilter(firebaseUpdateData, reader, mode)
  const notice = noticeFilter(firebaseNoticeData, reader, mode)
  if (update) await showUpdateDialog(update)
  else if (notice) await showNoticeDialog(notice)
  return update?.compulsion === 1
}

const showMessage = ({ title, content }: NoticeEntry | UpdateNoticeEntry) =>
  alertAndWait({ alertTitle: title, alertText: content })

async function showUpdateDialog(update: UpdateNoticeEntry) {
  const { AppVersion, compulsion, ignore, title, content } = update
  if (compulsion === 1) {
    if (await showMessage(update)) openStorePage()
  } else if (ignore === 1) {
    const choice = await showChoices({ title, message: content, buttons: [neverAgain, later, updateNow] })
    if (choice === updateNow) openStorePage()
    if (choice === neverAgain) storeText(ignoredKey, AppVersion)
  } else {
    const buttons = { confirmButton: updateNow, cancelButton: later }
    if (await $confirm({ confirmTitle: title, confirmText: content, ...buttons })) openStorePage()
  }
}

async function showNoticeDialog(notice: NoticeEntry) {
  if (!(await showMessage(notice)) || !notice.compulsion) return
  backIn(frontView())
}
