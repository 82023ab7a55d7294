/*
 * Runs the page with the lists of meetings in progress and of expired ones. `enter` asks for the
 * permission if a list is empty, stops without it, then loads the empty lists together and reports
 * the screen that fits the result. Both lists read through one helper, which takes `communityId`
 * at the time of the request, so a change applies from the next load on.
 */
import { ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  getAssemblyPermission,
  getExpiredAssemblies,
  getInProgressAssemblies,
  type AssemblySummary,
} from '@/backend/endpoints/assemblies'
import { dataOf } from '@/backend/http'
import { useLoad } from '@/shell/page/useLoad'
import { byOffset, usePagedLoad, type ListPage } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { emptyOn400 } from '../participation/emptyOn400'
import { tabOf, type TabIndex } from '../participation/twoTabs'

const pageSize = 10
const screens = ['區權會列表-進行中', '區權會列表-已截止'] as const

export function useAssemblyList(routeTab?: string) {
  const page = usePageNavigation()
  const communityId = ref('')
  const tab = ref(tabOf(routeTab))

  // `isEmpty` reads `lists`, which is assigned further down. That works because nothing loads
  // during setup: the loads are not immediate.
  const leaveIfOffline = () => isEmpty() && page.backIfOffline()
  const options = { immediate: false, onError: leaveIfOffline }

  const permission = useLoad(async () => dataOf(await getAssemblyPermission()).hasPermission, null, options)

  // The second callback of `then` handles only a failed request; an error thrown while the answer
  // is unpacked in the first callback passes it by.
  const read = (request: typeof getExpiredAssemblies, Offset: number) =>
    request({ Offset, MaxCount: pageSize, ComId: communityId.value }).then(
      (answer) => listOf(dataOf(answer).assemblies),
      emptyOn400,
    )
  const useList = (readPage: (offset?: number) => Promise<ListPage<AssemblySummary, number>>) =>
    usePagedLoad(readPage, { ...options, id: ({ id }) => id })
  const lists = [
    useList(async () => ({ items: await read(getInProgressAssemblies, 0), next: null })), // never a second page
    useList(byOffset(pageSize, (offset) => read(getExpiredAssemblies, offset))),
  ] as const

  function isEmpty(): boolean {
    return lists.every(({ items }) => !items.length)
  }

  // The user may leave while `enter` still waits for answers. The flag keeps a late one from
  // reporting this page's screen after the next page has appeared.
  let hasLeft = false
  usePageEvents({ pageBeforeOut: () => (hasLeft = true) })
  const setScreen = (name: string) => void (hasLeft || $firebaseSetCurrentScreen(name))

  /** Loads what is still empty, so a return from a meeting keeps the rows. */
  async function enter() {
    hasLeft = false
    const emptyLists = lists.filter(({ items }) => !items.length)
    // With rows in both lists no request goes out at all, and the permission of the earlier visit
    // still holds.
    if (emptyLists.length) await permission.load()
    if (!permission.data.value) return setScreen('區權會-未啟用')
    await Promise.all(emptyLists.map((list) => list.load()))
    // When a list has failed, missing rows do not prove that there are none, so no screen is
    // reported.
    if (lists.some(({ failure }) => failure)) return
    setScreen(isEmpty() ? '區權會列表-無資料' : screens[tab.value])
  }

  function changeTab(next: TabIndex) {
    tab.value = next
    // The tab changes even without rows, but the screen names of the tabs apply only when there is
    // something to list.
    if (!isEmpty()) setScreen(screens[next])
  }

  function goAssemblyDetail({ id, communityName }: AssemblySummary) {
    void $firebaseLogEvent('區權會_查看會議', `${communityName}－${id}`)
    page.open('assemblyDetail', { id })
  }

  const { data: hasPermission, waiting, failure } = permission
  return { communityId, tab, hasPermission, waiting, failure, lists, enter, changeTab, goAssemblyDetail }
}
