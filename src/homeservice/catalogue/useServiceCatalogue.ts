/*
 * Loads the service categories of a region and keeps track of which one is selected. Entering the
 * page starts the catalogue request; its arrival triggers the watcher, which chooses a category
 * and then starts three side loads for corner marks, promotion exceptions and external links. The
 * selection is also written to the store, from where the next load takes it up again. Tapping a
 * service opens either its introduction page or an external address.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { $imageLoading } from '@/base/pictures'
import {
  mainGetMainByRegionV2,
  mainGetServiceIdByProcessMode,
  serviceRedirectionGetList,
} from '@/backend/endpoints/services'
import { dataOf, listFrom, type Id } from '@/backend/http'
import { categoryCornerMarkRef, redirectToExternalLinkRef } from '@/backend/live/realtimeDatabase'
import type { ServiceCategory, ServiceEntry } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import { openInSystem } from '@/device/openAddress'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { oneTap, useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { offerWish } from '../coverage/wishDialog'
import { webAddressOf } from '../serviceRecord'
import { chooseCategory, cornerMarksOf, highlightCategoryTypeId } from './catalogueRules'
import { findRegion } from './region'
import { t } from './texts'

const screenName = '全部分類頁'

const picturesOf = ({ bannerUrl, Main }: ServiceCategory) =>
  [bannerUrl, ...Main.map(({ imageFile }) => imageFile?.[0])].filter(Boolean)

/** The services whose orders can't name promotions (see `readService`). The catalogue doesn't tell which those are. */
const readUnpromoted = async () =>
  listFrom(await mainGetServiceIdByProcessMode({ ServiceProcessMode: ['TCatLogistic'] })).map(
    ({ ServiceMainProcessModeServiceId }) => ServiceMainProcessModeServiceId,
  )

export function useServiceCatalogue(route: { typeId?: string; regionId?: string }) {
  const store = useAppStore()
  const { open, toastAndBack, backIfOffline } = usePageNavigation()
  // A missing, unreadable or zero region becomes undefined, which leaves the choice to findRegion
  // at the first load.
  let regionId: Id | undefined = Number.parseInt(route.regionId ?? '') || undefined

  async function getMainByRegion() {
    // The region found is kept for later reloads, so the phone's position isn't asked for again; a
    // fallback to the default region sticks as well.
    regionId ||= await findRegion()
    const DefaultCommunityId = store.defaultCommunity?.id ?? null
    const answer = await mainGetMainByRegionV2({ RegionId: regionId, DefaultCommunityId, IsApp: true })
    return listFrom(answer).map((entry) => ({ ...entry, Main: listOf(entry.Main) }))
  }

  const later = { immediate: false }
  const catalogue = useLoad<ServiceCategory[]>(getMainByRegion, [], {
    ...later,
    // A failed reload keeps the categories already shown, and only an empty page is left with a
    // message. The explicit return type is needed because the callback refers to `catalogue`
    // inside its own initializer.
    onError: (): unknown => catalogue.data.value.length || toastAndBack(t('ServiceCgyList.GetServiceFail')),
  })
  const cornerMarks = useLoad(async () => cornerMarksOf(await categoryCornerMarkRef.get()), cornerMarksOf([]), later)
  const unpromoted = useLoad(readUnpromoted, [], later)
  // The ids become strings here because the tap handler looks them up as `${typeId}`.
  const redirectedTypes = useLoad(async () => listOf(await redirectToExternalLinkRef.get()).map(String), [], later)

  const fetchData = () => backIfOffline() || catalogue.load()
  const { isInFront } = usePageEvents({
    pageAfterIn() {
      void $firebaseSetCurrentScreen(screenName)
      void fetchData()
    },
  })

  const selectType = ref<number>()
  // Being computed, the promotion flags correct themselves when the list of unpromoted services
  // arrives after the catalogue.
  const selected = computed(() => {
    const category = catalogue.data.value.find(({ typeParent }) => typeParent === selectType.value)
    const services = category?.Main.map((service) => ({
      ...service,
      has_promotion: service.has_promotion && !unpromoted.data.value.includes(service.serviceId),
    }))
    return category && { ...category, Main: services ?? [] }
  })

  function changeSelectedType({ typeParent, mainTypeName }: ServiceCategory) {
    selectType.value = typeParent
    store.serviceData.selectType = typeParent
    void $firebaseLogEvent(screenName, `專館_${mainTypeName}`)
  }

  watch(catalogue.data, (categories) => {
    const { category, missingId } = chooseCategory(categories, store.serviceData.selectType, route.typeId)
    if (!category) return
    // The dialog is held back if the member has left the page while the catalogue was loading.
    if (missingId && isInFront.value) void offerWish(`type_${missingId}`)
    changeSelectedType(category)
    void cornerMarks.load()
    void redirectedTypes.load()
    void unpromoted.load()
  })

  const typeWithPictures = ref<number>()
  // Another category may be selected while pictures load, so a late result counts only if its type
  // is still the selected one.
  watch(selectType, async (type) => {
    const pictures = selected.value ? picturesOf(selected.value) : []
    await $imageLoading(pictures.map((src) => Object.assign(new Image(), { src })))
    if (type === selectType.value) typeWithPictures.value = type
  })

  // A failed lookup yields undefined, so the tap falls back to the introduction page.
  const redirectionOf = (service_id: Id) =>
    serviceRedirectionGetList({ service_id })
      .then((answer) => webAddressOf(dataOf(answer).uri))
      .catch(() => undefined)

  const { run: goServiceIntro } = useAction(async ({ serviceId, serviceTitle, typeId }: ServiceEntry) => {
    void $firebaseLogEvent(screenName, `專館_${selected.value?.mainTypeName}_商品頁_${serviceTitle}`)
    const address = redirectedTypes.data.value.includes(`${typeId}`) && (await whileWaiting(redirectionOf(serviceId)))
    // The front-page check sits inside the returned function, so it is made after the lookup, when
    // the member may already be elsewhere.
    return () => isInFront.value && (address ? openInSystem(address) : open('serviceIntro', { serviceId }))
  }, oneTap)

  return {
    mainList: catalogue.data,
    waiting: catalogue.waiting,
    failure: catalogue.failure,
    cornerMarkData: cornerMarks.data,
    selected,
    isHighlightCategory: computed(() => selectType.value === highlightCategoryTypeId),
    isImageReady: computed(() => typeWithPictures.value === selectType.value),
    fetchData,
    changeSelectedType,
    goServiceIntro,
  }
}
