/*
 * Loads the fuel prices and drives the forecast display for one product at a time. New prices or a
 * switch of product go through `setPrediction`, which sets the change and restarts the timeline;
 * the colours are then computed from the elapsed time, the starting colours and the trend.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { oilGetOilPrice } from '@/backend/endpoints/dailyLife'
import { dataOf } from '@/backend/http'
import { shareOrCopy } from '@/shell/dialogs/shareOrCopy'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { channelsAt, channelsOf, colourVariables } from './forecastLook'
import { shareText, trendOf } from './fuelRules'
import { t } from './texts'
import { useTimeline } from './tween'

export type Product = 'Oil' | 'Diesel'

const logEvent = (label: string) => void $firebaseLogEvent('即時油價查詢', label)

async function getOilPrice() {
  const { CompanyOils, CreateDate, OilPrediction: forecast } = dataOf(await oilGetOilPrice())
  return { companies: listOf(CompanyOils), CreateDate, forecast }
}

export function useFuelPrices() {
  const page = usePageNavigation()
  const {
    data: prices,
    waiting,
    failure,
    load,
  } = useLoad(getOilPrice, null, {
    immediate: false,
    // Prices from an earlier load stay on screen when a reload fails. Without them the page is
    // left with a message.
    onError: (): unknown => prices.value ?? page.toastAndBack(t('GasStationPrice.GetOilError'), 0),
  })
  usePageEvents({
    pageAfterIn() {
      void $firebaseSetCurrentScreen('gasStationPrice')
      if (!page.backIfOffline()) void load()
    },
  })

  const product = ref<Product>('Oil')
  const change = ref(0)
  // Long enough for the wave to swing out and back, 1500 each way. The colours have arrived after
  // the first half.
  const { elapsed, restart } = useTimeline(3000)
  const startChannels = shallowRef(channelsOf('notAdjusted'))
  const channels = computed(() => channelsAt(elapsed.value, startChannels.value, trendOf(change.value)))

  function setPrediction(next: Product) {
    // Must come before `change` is set and the timeline restarts. It captures the colours as they
    // are now, perhaps halfway through a blend, so the next blend starts from there without a
    // jump.
    startChannels.value = channels.value
    product.value = next
    change.value = prices.value?.forecast?.[next] ?? 0
    restart()
    logEvent(next === 'Oil' ? '汽油' : '柴油')
  }
  // Loaded prices replay the animation for the product already chosen, and log its event again.
  watch(prices, () => setPrediction(product.value))

  function goShare() {
    logEvent('分享')
    void shareOrCopy({ text: shareText(prices.value?.forecast), url: EnvConfig.DownloadUrl })
  }

  function goGasStationList() {
    logEvent('附近加油站')
    page.open('gasStationList')
  }

  return {
    prices,
    waiting,
    failure,
    load,
    product,
    change,
    elapsed,
    colours: computed(() => colourVariables(channels.value)),
    switchPrediction: () => setPrediction(product.value === 'Oil' ? 'Diesel' : 'Oil'),
    goShare,
    goGasStationList,
  }
}
