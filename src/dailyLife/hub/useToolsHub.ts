/*
 * Loads the hub's tools, sections and promotions and keeps the page state for following a link,
 * opening tools and editing shortcuts. On arrival the page event decides whether the opening link
 * counts, then starts the load; the watcher on the loaded data scrolls to the linked section and
 * opens the linked tool. Link and timer are shared by these steps and dropped together when the
 * page is left. Edit mode decides whether a click opens a tool or changes the shortcuts.
 */
import { onScopeDispose, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import type { PageRoute } from '@/base/pagePaths'
import {
  resourceGetResource,
  resourceGetResourceType,
  resourcePromote,
  type Resource,
} from '@/backend/endpoints/dailyLife'
import { listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm, $disconnectionShowToast, $showAppReview } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { loginScreenOpen } from '@/shell/router/screens'
import { useDailyLifeStore } from '../dailyLifeStore'
import { buildSections, findSection, type Section } from './toolSections'
import { commonIdList, loadShortcuts, updateCommon } from './shortcuts'
import { t, tList } from './texts'
import { useOpenTool } from './useOpenTool'

type HubLink = PageRoute<'zoduzavoList'>['params']

const openDelay = 800

/**
 * The requests run side by side, and one rejection fails the whole load. Types and tools stay in
 * the store, so a later load asks just for what is missing there; an empty array is truthy and
 * counts as present. Shortcuts are loaded for members only.
 */
async function fetchData() {
  const { resourceData } = useDailyLifeStore()
  const [promoted] = await Promise.all([
    resourcePromote().then(listFrom),
    resourceData.type || resourceGetResourceType().then((answer) => (resourceData.type = listFrom(answer))),
    resourceData.list || resourceGetResource().then((answer) => (resourceData.list = listFrom(answer))),
    useAppStore().loginStatus && loadShortcuts(),
  ])
  // The group number is taken before empty groups are filtered out, so it remains the position in
  // the answer: with the second of three groups empty, the others keep 0 and 2.
  const promotions = promoted
    .map(({ promote_type_name, promotes }, group) => ({ group, title: promote_type_name, tools: listOf(promotes) }))
    .filter(({ tools }) => tools.length)
  const tools = listOf(resourceData.list)
  return { tools, promotions, sections: buildSections(listOf(resourceData.type), tools) }
}

async function inviteToJoin() {
  const [confirmButton, cancelButton] = tList('ZoduzavoList.FavoriteNoMemberBtn')
  const confirmTitle = t('ZoduzavoList.FavoriteNoMemberTitle')
  const confirmText = t('ZoduzavoList.FavoriteNoMemberSubtitle')
  if (await $confirm({ confirmTitle, confirmText, confirmButton, cancelButton })) await loginScreenOpen()
}

export function useToolsHub(params: HubLink, scrollToItem: (section: Section) => void) {
  const store = useAppStore()
  const openItem = useOpenTool()
  const { data: hub, waiting, failure, load } = useLoad(fetchData, null, { immediate: false })
  const isEditMode = ref(false)
  let defaultFavoriteCount = 0

  /** The link that opened the page, until it has been followed. */
  let link: HubLink | undefined
  let opening: ReturnType<typeof setTimeout> | undefined
  // Clearing the timer matters as much as clearing the link: a tool could otherwise still be due
  // to open after the page has gone.
  function dropLink() {
    link = undefined
    clearTimeout(opening)
  }
  onScopeDispose(dropLink)

  const { isInFront } = usePageEvents({
    pageBeforeIn: () => $firebaseSetCurrentScreen('zoduzavo'),
    pageAfterIn({ direction }) {
      // The flag must be read before the next line resets it. Coming back to the page, or arriving
      // without the flag, leaves no link to follow.
      link = store.isPageUseParam.zoduzavoList && direction === 'forward' ? params : undefined
      store.isPageUseParam.zoduzavoList = false
      if (link?.forceEdit === '1') isEditMode.value = true
      void load()
    },
    pageBeforeOut: dropLink,
  })

  watch(
    hub,
    (loaded) => {
      // The link is used up by the first loaded data, so a reload, for example after login,
      // doesn't scroll or open the tool again.
      if (!loaded || !link) return
      const { iconId } = link
      const section = findSection(loaded.sections, link)
      const tool = loaded.tools.find(({ id }) => String(id) === iconId)
      // A link can switch edit mode on before the shortcuts are loaded, so the count to compare
      // with is taken here rather than in toggleEditMode.
      if (isEditMode.value) defaultFavoriteCount = commonIdList().length
      link = undefined
      if (section) scrollToItem(section)
      // The page may have lost the front during the 800 ms, so this is checked when the timer
      // fires, not when it is set.
      if (tool) opening = setTimeout(() => isInFront.value && openItem(tool), openDelay)
    },
    { flush: 'post' }, // once the section is there
  )

  watch(
    () => store.loginStatus,
    (isMember) => (isMember ? load() : (isEditMode.value = false)),
  )

  function clickItem(tool: Resource, group?: number) {
    if (!isEditMode.value) openItem(tool, group)
    else if (!store.onLineType) $disconnectionShowToast()
    else if (store.loginStatus) void updateCommon(tool)
    else void inviteToJoin()
  }

  // Offline, edit mode can be neither entered nor left. Login is required just for entering.
  // Leaving asks for an app review if there are more shortcuts than at the start: 3 then 4 asks, 3
  // then 3 after a swap doesn't.
  function toggleEditMode() {
    if (!store.onLineType) return $disconnectionShowToast()
    if (!isEditMode.value && !store.loginStatus) return inviteToJoin()
    isEditMode.value = !isEditMode.value
    if (isEditMode.value) {
      defaultFavoriteCount = commonIdList().length
      void $firebaseLogEvent('zoduzavo', 'edit_shortcut')
    } else if (commonIdList().length > defaultFavoriteCount) void $showAppReview()
  }

  return { hub, waiting, failure, load, isEditMode, clickItem, toggleEditMode }
}
