import { computed, onMounted, ref, watch, type Ref } from 'vue'
import { joinTexts } from '@/base/data'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { afterNextPaint } from '@/ui/afterNextPaint'
import { ignoreTaps } from '@/ui/ignoreTaps'
import { scrollerOf } from '@/ui/layout/useScrollerDrag'
import { showToptip } from '@/ui/topTip'
import { t } from './texts'

/**
 * While the page is scrolled, a tip names the alarms whose cards at its top haven't been on the screen yet, and leads up to
 * them. A closed tip doesn't count: the page then shows them when it is entered again.
 */
export function useAlarmTip(root: Readonly<Ref<HTMLElement | null>>) {
  const alarms = useOpenAlarms()
  const seen = ref<string[]>([])
  const unseen = computed(() => alarms.list.filter(({ key }) => !seen.value.includes(key)))
  const showCards = (behavior?: ScrollBehavior) => scrollerOf(root.value)?.scrollTo({ top: 0, behavior })
  const { isInFront } = usePageEvents({ pageAfterOut: () => unseen.value.length && showCards() })

  function look() {
    if (isInFront.value && scrollerOf(root.value)?.scrollTop === 0) seen.value = alarms.list.map(({ key }) => key)
  }
  onMounted(() => scrollerOf(root.value)?.addEventListener('scroll', look, { passive: true }))
  watch([() => alarms.list, isInFront], look, { flush: 'sync' }) // before the tip is drawn

  const unseenKeys = () => unseen.value.map(({ key }) => key).join() // a second fire may have the same text
  watch([unseenKeys, isInFront], async ([keys, isInFront], _, onCleanup) => {
    if (!keys || !isInFront) return
    const current = new AbortController()
    onCleanup(() => current.abort())
    await afterNextPaint() // in the same frame as the card, it would keep the browser from holding the page in its place
    if (current.signal.aborted) return
    const texts = unseen.value.map(({ what, where }) => joinTexts([what, where], ' · '))
    const text = texts.join(t('General.ListSeparator'))
    const page = root.value?.closest('.page')
    const icon = 'icon-exclamation-mark-circle'
    const tip = showToptip({ text, icon, page, closeButton: true, closeTimeout: 0, onTap: () => showCards('smooth') })
    ignoreTaps()
    current.signal.addEventListener('abort', tip.close)
  })
}
