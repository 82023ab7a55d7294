import { getCityByCoordinate, getPosition } from '@/backend/services/position'
import { useAppStore } from '@/backend/store/appStore'

const defaultRegion = 28

/** The region whose services a member is offered: that of the default community or, without one, of the phone. */
export const findRegion = async () =>
  useAppStore().defaultCommunity?.areaRegionId ||
  getPosition()
    .then(({ lat, lon }) => getCityByCoordinate(lat, lon))
    .then(({ AreaId }) => AreaId)
    .catch(() => defaultRegion)
