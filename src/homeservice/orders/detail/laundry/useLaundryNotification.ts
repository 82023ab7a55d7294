/*
 * Lets the buyer choose a collection day and asks the laundry to come. `load` has to run first, as
 * it isn't started here: it reads the collection time and the working days, and sets
 * `selectedDate`. `handleNotification` then has the day confirmed and calls `notifySupplier`,
 * which sends that day with the loaded time. After a success the order is read again.
 */
import { computed, ref } from 'vue'
import { formatDate, startOfDay } from '@/base/dates'
import { listOf } from '@/base/data'
import { laundryGetReceiveTimeOption, laundryNoticeSupplier } from '@/backend/endpoints/logistics'
import { serviceCustomDatesGet30WorkingDays } from '@/backend/endpoints/services'
import { dataOf, listFrom } from '@/backend/http'
import { $confirm, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { goLineAdd } from '../../../lineAccounts'
import type { OrderPage } from '../useOrderDetail'
import { collectionDays, preferredDay, sameDayLimit } from './laundryRules'
import { t } from './texts'

const timeIsTaken = 400_000

/** Chooses the day on which the laundry collects the bag, and asks for it. */
export function useLaundryNotification({ orderId, order, service, openedPopup, reloadOrderData }: OrderPage) {
  const selectedDate = ref('')

  const { data, waiting, failure, load } = useLoad(
    async () => {
      // Only the first time on offer is used: its start sets today's limit, and its start and end
      // go into the request.
      const [time] = listOf(dataOf(await laundryGetReceiveTimeOption()).TimeOptions)
      // Throwing makes the load fail, since without a time there is neither a limit nor anything
      // to request.
      if (!time) throw new Error('The laundry has no collection time')
      // Read once, so that the first day, the closing of today and the limit hour agree even
      // around midnight.
      const now = Date.now()
      const first = startOfDay(now, service.value.delay_work_day || 0)
      const query = { ServiceId: service.value.service_id, Date: formatDate(first, 'YYYY/MM/DD') }
      const days = collectionDays(listFrom(await serviceCustomDatesGet30WorkingDays(query)), time.StartTime, now)
      // Empty if no day is open, in which case `handleNotification` asks for a date instead of
      // sending. Each load overwrites the buyer's choice.
      selectedDate.value = preferredDay(days, order.value.reservation_datetime)
      // The hour of the limit, not of the collection: a start at 09:00 gives '8'.
      return { time, days, limitHour: formatDate(sameDayLimit(time.StartTime, now), 'H') }
    },
    null,
    { immediate: false, reloads: false }, // reading chooses a day
  )

  const { run: notifySupplier } = useAction(
    async () => {
      if (!data.value) return
      const { StartTime, EndTime } = data.value.time
      const date = formatDate(selectedDate.value, 'YYYY/MM/DD')
      const collection = {
        OrderId: orderId,
        ReceiveStartDateTime: `${selectedDate.value}T${StartTime}`,
        ReceiveEndDateTime: `${selectedDate.value}T${EndTime}`,
      }
      await laundryNoticeSupplier(collection)
      // Handed to `useAction` as the step after a success. The order is read again only when the
      // buyer has closed the message.
      return async () => {
        const alertTitle = t('LaundryNotification.NotificationSuccess')
        await alertAndWait({ alertTitle, alertText: t('LaundryNotification.NotificationSuccessText', { date }) })
        await reloadOrderData()
      }
    },
    {
      spinner: true,
      errors: {
        // Neither this answer nor `default` closes the popup, so the buyer can go on from the same
        // choice.
        [timeIsTaken]: () => alertAndWait(t('LaundryNotification.NotificationTimeError')),
        unknown() {
          openedPopup.value = null // it covers the order
          return reloadToCheck(t('LaundryNotification.Unconfirmed'))
        },
        default: async () => {
          const question = {
            confirmTitle: t('LaundryNotification.NotificationFailTitle'),
            confirmText: t('LaundryNotification.NotificationFailContent'),
            confirmButton: t('General.ContactCustomerSupport'),
            cancelButton: t('General.Confirm'),
          }
          // The cancel button carries the word for confirming and merely closes the question; the
          // other one leads to the customer service.
          if (await $confirm(question)) goLineAdd()
        },
      },
    },
  )

  async function handleNotification() {
    // Stops before the question, whose text needs a date.
    if (!selectedDate.value) return $showToast(t('LaundryNotification.SelectDateWarning'))
    const date = formatDate(selectedDate.value, 'YYYY/MM/DD')
    const question = { confirmTitle: '', confirmText: t('LaundryNotification.ConfirmText', { date }) }
    if (await $confirm(question)) await notifySupplier()
  }

  // An empty list until the load has succeeded, so readers needn't handle null.
  const days = computed(() => data.value?.days ?? [])
  return { data, days, waiting, failure, load, selectedDate, handleNotification }
}
