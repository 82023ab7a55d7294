import { reactive, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { onBackKey } from '@/device/lifeCycle'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { useServiceStore } from '../../serviceStore'
import type { Rating } from './useRating'

/** The pickers and questions of the rating page, and the way out, which asks first. */
export function useRatingPopups(rating: Rating) {
  const { back } = usePageNavigation()
  const popups = reactive({ tags: false, photos: false, submit: false, exit: false })

  const setScreen = () => rating.order && void $firebaseSetCurrentScreen(`滿意度評價${rating.suffix}`)
  watch(
    () => !!rating.order && !popups.tags && !popups.photos,
    (isShown) => isShown && setScreen(),
  )

  function exitRating() {
    rating.log(`button_關閉${rating.suffix}`)
    const { score } = rating.draft
    if (score) useServiceStore().tempRating = { orderId: rating.orderId, score }
    if (popups.exit) {
      rating.forget()
      back()
    }
    popups.exit = !popups.exit
  }
  useBackKey(exitRating)

  /** These sheets close only by their buttons and by the back key. */
  function closeByBackKey(name: 'submit' | 'exit', handler: () => void) {
    watch(
      () => popups[name],
      (isOpen, _, onCleanup) => isOpen && onCleanup(onBackKey(handler)),
    )
  }
  closeByBackKey('exit', exitRating)
  closeByBackKey('submit', () => (popups.submit = false))
  watch(
    () => popups.submit,
    (isOpen) => isOpen || rating.log(`完整評價_無服務照片_button_取消${rating.suffix}`),
  )

  usePageEvents({ pageBeforeOut: () => Object.assign(popups, { tags: false, exit: false }) })

  function openTagsOptionPopup() {
    popups.tags = true
    rating.log(`button_查看更多標籤${rating.suffix}`)
  }

  /** The footer button: on to the photos, or to the last question if the order has none. */
  function goOn() {
    if (!rating.isComplete) return
    if (rating.hasPhotos) {
      popups.photos = true
      rating.log(`button_下一步${rating.suffix}`)
    } else {
      popups.submit = true
      rating.log(`完整評價_無服務照片_button_送出評價${rating.suffix}`)
    }
  }

  return { popups, exitRating, openTagsOptionPopup, goOn }
}

export type RatingPopups = ReturnType<typeof useRatingPopups>['popups']
