import { onBeforeUnmount, onMounted, ref, watch, type Ref, type ShallowRef } from 'vue'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { onReloadPages } from '@/shell/page/useLoad'
import { afterNextPaint } from '@/ui/afterNextPaint'
import { scrollerOf } from '@/ui/layout/useScrollerDrag'
import { tabOfPush, type BoxTab, type ListTab } from './inbox'

/** Up to this many pixels, a list counts as scrolled to its top. */
const topArea = 100
/** The message box may learn of a message a moment after its push. */
const timeToStore = 1000

interface Options {
  /** An element inside the page's scroller. */
  content: Readonly<ShallowRef<HTMLElement | null>>
  tab: Ref<BoxTab>
  /** Lists keep their rows while this is true. */
  isEditing: Ref<boolean>
  isInFront: Ref<boolean>
  changeTab: (tab: ListTab) => unknown
  reload: (tab: ListTab) => unknown
  reloadAll: () => unknown
}

/** Takes in messages that arrive while the message box is open, without moving the rows that are being read. */
export function useNewMessages({ content, tab, isEditing, isInFront, changeTab, reload, reloadAll }: Options) {
  /** The list that holds news, until the user has come to its top. */
  const news = ref<ListTab | null>(null)
  /** Whoever is on another page hears of news there, may read them at once, and finds a badge at the tab. */
  const newsBtnShow = ref(false)
  watch(isInFront, () => (newsBtnShow.value = false))
  const postponed = new Set<ListTab>()
  const scrollTops = new Map<BoxTab, number>()
  let timer: ReturnType<typeof setTimeout> | undefined
  onBeforeUnmount(() => clearTimeout(timer))

  const scrollTop = () => scrollerOf(content.value)?.scrollTop ?? 0

  const reloadUnlessEditing = (target: ListTab) => (isEditing.value ? void postponed.add(target) : reload(target))

  function onPush(feature: string) {
    const target = tabOfPush(feature)
    const isShown = target === tab.value
    const isAtTop = (isShown ? scrollTop() : (scrollTops.get(target) ?? 0)) <= topArea
    if (!isShown || !isAtTop) {
      news.value = target
      newsBtnShow.value = isInFront.value
    }
    if (!isAtTop) return
    if (!isShown) return reloadUnlessEditing(target)
    clearTimeout(timer)
    timer = setTimeout(() => isInFront.value && reloadUnlessEditing(target), timeToStore)
  }
  onPushAbout('anything', ({ FeatureName = '' }) => onPush(FeatureName))

  // No push has told of the messages that have come while the app was away.
  onReloadPages(() => {
    if (tab.value === 'chat' || isEditing.value || scrollTop() <= topArea) return reloadAll()
    news.value ??= tab.value
  })

  function takeIn(target: ListTab) {
    news.value = null
    newsBtnShow.value = false
    void reload(target)
  }

  watch(
    tab,
    (next, previous) => {
      scrollTops.set(previous, scrollTop())
      if (news.value && news.value === next && (scrollTops.get(next) ?? 0) <= topArea) takeIn(news.value)
    },
    { flush: 'sync' }, // before the next tab restores its own position
  )

  watch(isEditing, (isOpen) => {
    if (isOpen) return
    for (const target of postponed) void reload(target)
    postponed.clear()
  })

  function onScroll() {
    if (!news.value || news.value !== tab.value) return
    const top = scrollTop()
    if (top <= 0) takeIn(news.value)
    else if (top < topArea) newsBtnShow.value = false
  }

  /** Leads to the new messages. */
  async function clickNewsBtn() {
    const target = news.value
    if (!target) return
    takeIn(target)
    if (target !== tab.value) changeTab(target)
    await afterNextPaint() // the tab has restored its position
    scrollerOf(content.value)?.scrollTo({ top: 0 })
  }

  onMounted(() => scrollerOf(content.value)?.addEventListener('scroll', onScroll, { passive: true }))

  return { newsBtnShow, clickNewsBtn, scrollTop }
}
