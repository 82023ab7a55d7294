/*
 * Sends a finished rating for an order, then leads the user to the order's page. `useAction` gets
 * two things: a function that checks, sends and records the result in the stores, returning the
 * navigation as its last step, and a table from error codes to what the user sees. The `rating`
 * and `popups` objects are shared with the caller. The draft is forgotten only once the rating has
 * been sent, so after an error it can be sent again.
 */
import { orderGetOrderScore, orderSetOrderScoreByTagAndPicture } from '@/backend/endpoints/ratings'
import { descriptionOf, listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { writeOnce } from '@/backend/writeOnce'
import { $alert, alertAndWait } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useServiceStore } from '../../serviceStore'
import { tagsToSend } from './ratingRules'
import { t } from './texts'
import type { Rating } from './useRating'
import type { RatingPopups } from './useRatingPopups'

const reasonOf = (error: unknown) => descriptionOf(error) || t('ServiceRating.SubmitRatingFail')

/** An order takes one full rating, the only kind with a note. */
const sendRating = writeOnce(
  (rating) => `rating ${JSON.stringify(rating)}`,
  (rating: Parameters<typeof orderSetOrderScoreByTagAndPicture>[0]) => orderSetOrderScoreByTagAndPicture(rating),
  async ({ order_id }) => (listFrom(await orderGetOrderScore({ order_id })).at(-1)?.note ? null : false),
)

/** Sends the rating and leads to the order, which then asks how likely the member is to recommend us. */
export function useSubmitRating(rating: Rating, popups: RatingPopups) {
  const { back, cameFrom, open } = usePageNavigation()
  // Set only after `sendRating` resolves: a failed attempt can be repeated, while a call after a
  // success returns early.
  let isSent = false

  async function chooseOtherTags(error: unknown) {
    if (!(await alertAndWait(reasonOf(error)))) return
    popups.photos = false
    popups.tags = true
  }

  function showOrder({ order_id: orderId, order_sn: orderSn }: NonNullable<Rating['order']>) {
    popups.photos = false
    // Going back returns to the order page that led here; from elsewhere, one has to be opened.
    if (cameFrom('serviceOrderDetail')) back()
    else open('serviceOrderDetail', { orderId, orderSn }, { reloadCurrent: true, animate: false })
  }

  async function warnOfUnconfirmedRating() {
    if ((await offerToCheck(t('ServiceRating.ViewOrder'))) && rating.order) showOrder(rating.order)
  }

  return useAction(
    async () => {
      const { order, draft, chosenPhotos } = rating
      if (!order || isSent || !rating.isComplete) return undefined
      popups.submit = false
      // `map` makes a new array, so the in-place sort below leaves `chosenPhotos` in its order.
      // That sort puts photos with `IsAfter` false (0) ahead of those with true (1).
      const photos = chosenPhotos.map(({ IsAfter, Uri: FilePath }) => ({ IsAfter, FilePath }))
      const { order_id } = order
      await sendRating({
        order_id: String(order_id),
        score: draft.score,
        note: draft.note,
        order_score_tag_list: tagsToSend(draft),
        order_picture_list: photos.sort((a, b) => Number(a.IsAfter) - Number(b.IsAfter)),
      })
      isSent = true
      rating.forget()
      useAppStore().checkIsNPSPopupOpen = order_id
      useServiceStore().tempRating = null
      useServiceStore().setTargetOrderDataAfterSetScore({
        orderId: order_id,
        score: draft.score,
        OrderHasFullScore: true,
      })
      // `order` was taken before `rating.forget()`, so this step doesn't depend on what `rating`
      // holds by now.
      return () => showOrder(order)
    },
    {
      spinner: true,
      errors: {
        401011: (error) => $alert(reasonOf(error)),
        401012: chooseOtherTags,
        500020: () => $alert(t('ServiceRating.SubmitRatingPictureFail')),
        unknown: warnOfUnconfirmedRating,
        default: () => $alert(t('ServiceRating.SubmitRatingFail')),
      },
    },
  )
}
