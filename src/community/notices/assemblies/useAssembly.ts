/*
 * Holds the state of one meeting's page: the meeting, the user's attendance, the files and the
 * topics, each loaded as a part of its own. Entering the page reports the current tab and calls
 * `getData`, which loads the meeting first and the other parts together once it is there. A 404
 * from any part leaves the page with a toast.
 */
import { computed, reactive, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  checkAttendanceList,
  getAssembly,
  getAssemblyFiles,
  getAssemblyTopics,
  type AssemblyFile,
} from '@/backend/endpoints/assemblies'
import { dataOf, isRefusal } from '@/backend/http'
import { openFile } from '@/shell/documents'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { documentCache } from '../attachments/noticeCache'
import { tabOf, type TabIndex } from '../participation/twoTabs'
import { t } from './texts'

const screens = ['區權會-會議內容-會議資訊', '區權會-會議內容-開會資訊'] as const

export function useAssembly(id: string, routeTab?: string) {
  const page = usePageNavigation()
  const tab = ref(tabOf(routeTab))

  /** A deleted meeting is no failure, which one could try again: the page leaves. */
  function leaveIfDeleted(error: unknown) {
    if (!isRefusal(error) || error.status !== 404) throw error
    page.toastAndBack(t('AssemblyDetail.Deleted'))
  }
  function onError() {
    // Once a meeting is shown, a failed load of any part no longer leads away from the page.
    if (!meeting.data) page.backIfOffline()
  }
  function usePart<T>(readPart: () => Promise<T>, initial: T) {
    // After a 404 `leaveIfDeleted` returns undefined, so the read resolves to `initial` instead of
    // failing. Other errors are thrown on to `useLoad`.
    const read = () => readPart().catch((error: unknown) => leaveIfDeleted(error) ?? initial)
    return reactive(useLoad(read, initial, { immediate: false, onError }))
  }

  const meeting = usePart(async () => dataOf(await getAssembly(id)), null)
  const attendance = usePart(async () => dataOf(await checkAttendanceList(id)).isInAttendanceList, null)
  const files = usePart(async () => listOf(dataOf(await getAssemblyFiles(id)).files), [])
  const topics = usePart(async () => listOf(dataOf(await getAssemblyTopics(id)).topics), [])

  /** Stays when a reload fails, as in a hall without signal: people check in with it. */
  const barcodeShow = computed(() => !!meeting.data && !meeting.data.isExpired)

  async function getData() {
    await meeting.load()
    // Both checks are needed: a deleted meeting resolves to null without a failure, and a failed
    // reload may leave the old data in place.
    if (meeting.failure || !meeting.data) return
    // For an expired meeting the first entry is just false, which `Promise.all` accepts, so
    // attendance is not asked for.
    await Promise.all([barcodeShow.value && attendance.load(), files.load(), topics.load()])
  }

  usePageEvents({
    pageBeforeIn() {
      // Sets the tab to what it already is, for the sake of the screen report.
      changeTab(tab.value)
      void getData()
    },
  })

  function changeTab(next: TabIndex) {
    tab.value = next
    void $firebaseSetCurrentScreen(screens[next])
  }

  const label = () => `${meeting.data?.communityName}-${id}`

  function openAttachment({ path, name, extension }: AssemblyFile) {
    void openFile(path, documentCache('assembly'))
    void $firebaseLogEvent('區權會_附檔', `${label()}-${name}${extension}`)
  }

  function goBarcode() {
    void $firebaseLogEvent('區權會_報到', label())
    page.open('barcode')
  }

  return {
    tab,
    meeting,
    attendance,
    files,
    topics,
    barcodeShow,
    getData,
    changeTab,
    openAttachment,
    goBarcode,
  }
}
