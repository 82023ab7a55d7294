import { computed, ref, watch, type Ref } from 'vue'
import { joinTexts } from '@/base/data'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { onReturn } from '@/shell/page/onReturn'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { afterNextPaint } from '@/ui/afterNextPaint'
import { scrollerOf } from '@/ui/layout/useScrollerDrag'
import { showToptip } from '@/ui/topTip'

/**
 * A tip names the alarms whose cards haven't been on the screen yet, and leads to them. One that is closed comes back with
 * the app, and the page shows those cards when it is entered again.
 */
export function useAlarmTip(root: Readonly<Ref<HTMLElement | null>>) {
  const alarms = useOpenAlarms()
  const seen = ref<string[]>([])
  const unseen = computed(() => alarms.list.filter(({ key }) => !seen.value.includes(key)))
  const cards = () => Array.from(root.value?.querySelectorAll<HTMLButtonElement>('.alarm-card') ?? [])

  function showCard(behavior?: ScrollBehavior) {
    const card = cards().find(({ value }) => value === unseen.value[0]?.key)
    card?.scrollIntoView({ block: 'center', behavior })
  }
  const { isInFront } = usePageEvents({ pageBeforeIn: () => showCard() })

  watch(
    [() => alarms.list, isInFront],
    ([, isInFront], _, onCleanup) => {
      if (!isInFront) return
      const observer = new IntersectionObserver(
        (entries) => {
          const shown = entries.filter(({ isIntersecting }) => isIntersecting)
          const keys = shown.map(({ target }) => (target as HTMLButtonElement).value)
          if (keys.length) seen.value = [...seen.value, ...keys]
        },
        { root: scrollerOf(root.value), rootMargin: '-56px 0px', threshold: 0.5 }, // not below the page's bars
      )
      cards().forEach((card) => observer.observe(card))
      onCleanup(() => observer.disconnect())
    },
    { flush: 'post' },
  )

  const unseenKeys = computed(() => unseen.value.map(({ key }) => key).join()) // a second fire may have the same text
  const text = computed(() => {
    const texts = unseen.value.map(({ what, where, community }) => joinTexts([what, where || community], ' · '))
    return [...new Set(texts)].join('\n')
  })
  const dismissedKeys = ref('')
  onReturn(() => (dismissedKeys.value = ''))

  watch([unseenKeys, text, dismissedKeys, isInFront], async ([keys, text, dismissed, isInFront], _, onCleanup) => {
    if (!keys || keys === dismissed || !isInFront) return
    const current = new AbortController()
    onCleanup(() => current.abort())
    await afterNextPaint() // in the same frame as the card, it would keep the browser from holding the page in its place
    if (current.signal.aborted) return
    const tip = showToptip({
      text,
      icon: 'icon-exclamation-mark-circle',
      page: root.value?.closest('.page'),
      closeButton: true,
      closeTimeout: 0,
      onTap: () => showCard('smooth'),
      onDismiss: () => (dismissedKeys.value = keys),
    })
    current.signal.addEventListener('abort', tip.close)
  })
}
