import { computed, shallowRef, watch } from 'vue'
import { isPlainObject, recordsOf } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { parseRecord, storePlain } from '@/base/storage'
import { componentGetHome } from '@/backend/endpoints/homeContent'
import { dataOf, holdRequests } from '@/backend/http'
import type { MemberComponent } from '@/backend/serverDriven'
import { getPosition } from '@/backend/services/position'
import { useAppStore } from '@/backend/store/appStore'
import { lazyApiGetData } from '@/navigation/links/reactions'
import { hasAgreedToTerms } from '@/shell/onboarding/terms'
import { useLatestRequest } from '@/shell/page/useLoad'
import { afterNextPaint } from '@/ui/afterNextPaint'
import { describedIn, itemsOf, styleWordOf } from './records'
import { matchStyle } from './sectionStyles'

export interface HomeLayout {
  SubComponents: MemberComponent[]
  /** The community that it was loaded for. */
  comId?: string
  /** It is the stored copy of an earlier start. */
  cacheMode?: boolean
}

const storageKey = 'indexCacheData'

const childrenOf = ({ SubComponents }: MemberComponent) => recordsOf(SubComponents)

function readStoredLayout(): HomeLayout | null {
  const stored = parseRecord<HomeLayout>(localStorage.getItem(storageKey))
  return isPlainObject(stored) ? { ...stored, SubComponents: childrenOf(stored), cacheMode: true } : null
}

async function fetchLayout(): Promise<HomeLayout> {
  const community = useAppStore().selectedCommunity
  const position = !community && hasAgreedToTerms() && (await getPosition().catch(() => undefined))
  const answer = await componentGetHome({
    UserCommunityList: community ? [community] : [],
    ...(position && { GPS: { Latitude: position.lat, Longitude: position.lon } }),
    LanguageCultureName: 'zh-TW',
    DeviceCode: $getLocalStorageControl('code'),
  })
  return { SubComponents: childrenOf(dataOf(answer)), comId: community?.id }
}

const namesRequest = ({ HttpMethod, Path }: MemberComponent) => Boolean(HttpMethod && Path)
const isLazy = (section: MemberComponent) => matchStyle(section).lazy && namesRequest(section)
const tabsOf = (section: MemberComponent) => (styleWordOf(section) === 'main' ? childrenOf(section) : [])

/** The record with its content, under its own id; undefined if it names no request or the request fails. */
async function fetchContent({ HttpMethod, Path, Style, ComponentId }: MemberComponent) {
  if (!HttpMethod || !Path) return undefined
  const loaded = await lazyApiGetData({ HttpMethod, Path, Style }).catch(() => undefined)
  return loaded && { ...loaded, ComponentId }
}

/** A record as it was shown before. It stays while the new content loads, so that the page doesn't jump. */
const formerOf = ({ ComponentId: id, Style }: MemberComponent, former: MemberComponent[]) =>
  former.find((other) => id !== undefined && other.ComponentId === id && other.Style?.Name === Style?.Name)

/** Quizzes tell whether the member has answered them. */
function withoutAnswers(section: MemberComponent) {
  if (styleWordOf(section) !== 'quiz' || !section.SubComponents) return section
  const quizzesOf = (item: MemberComponent) =>
    describedIn(item.Description).map((quiz) => JSON.stringify({ ...quiz, Answered: false }))
  return { ...section, SubComponents: itemsOf(section).map((item) => ({ ...item, Description: quizzesOf(item) })) }
}

const awaitsContent = (section: MemberComponent) => isLazy(section) || tabsOf(section).some(namesRequest)

/**
 * The server-driven sections of the home page. The stored copy shows at once. After each load, the lazy sections and
 * tabs load their content independently; only the latest load counts.
 */
export function useHomeLayout() {
  const data = shallowRef(readStoredLayout())
  /** Nothing of a community that isn't selected any more, also while the new one's sections can't be loaded. */
  const shownLayout = computed(() => {
    const comId = data.value?.comId
    return comId && comId !== useAppStore().selectedCommunity?.id ? null : data.value
  })
  if (shownLayout.value) holdRequests(afterNextPaint()) // they are drawn first
  const { waiting, failure, send } = useLatestRequest()
  let latest: HomeLayout | undefined
  let saving: ReturnType<typeof setTimeout> | undefined

  function show(layout: HomeLayout) {
    data.value = layout
    // Sections tend to arrive together: they are stored in one write.
    clearTimeout(saving)
    saving = setTimeout(() => storePlain(storageKey, layout), 100)
  }

  watch(
    () => useAppStore().loginStatus,
    (isSignedIn) => {
      if (!isSignedIn && data.value)
        show({ ...data.value, SubComponents: data.value.SubComponents.map(withoutAnswers) })
    },
  )

  async function fillSection(layout: HomeLayout, section: MemberComponent, position: number) {
    const filled = isLazy(section) ? await fetchContent(section) : section
    if (latest !== layout) return
    const shown = () => data.value?.SubComponents ?? []
    const put = (record: MemberComponent) =>
      show({ ...layout, SubComponents: shown().map((other, index) => (index === position ? record : other)) })
    // Without content from before, only its placeholder is on the page.
    if (!filled) return shown()[position] === section && put({ ...section, Style: undefined })
    const tabs = tabsOf(filled)
    if (!tabs.some(namesRequest)) return filled === section || put(filled)
    const formerTabs = tabsOf(shown()[position] ?? {})
    const shownTabs = tabs.map((tab) => (namesRequest(tab) && formerOf(tab, formerTabs)) || tab)
    const putTabs = () => put({ ...filled, SubComponents: [...shownTabs] })
    putTabs()
    await Promise.all(
      tabs.map(async (tab, index) => {
        const loaded = await fetchContent(tab)
        if (!loaded || latest !== layout) return
        shownTabs[index] = { ...tab, ...loaded }
        putTabs()
      }),
    )
  }

  const load = () =>
    send(fetchLayout, (layout) => {
      const former = data.value?.comId === layout.comId ? (data.value?.SubComponents ?? []) : []
      latest = layout
      const sections = layout.SubComponents.map(
        (section) => (awaitsContent(section) && formerOf(section, former)) || section,
      )
      show({ ...layout, SubComponents: sections })
      layout.SubComponents.forEach((section, position) => void fillSection(layout, section, position))
    })

  return { data: shownLayout, waiting, failure, load }
}
