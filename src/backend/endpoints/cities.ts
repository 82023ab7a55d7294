import { ecRequest, externalRequest } from '../hosts'
import type { City, ServiceArea, ServiceCity } from '../records/places'
import { useAppStore } from '../store/appStore'

const { device, open } = ecRequest

export async function cityAreaGetCityAreaData() {
  const { data } = await externalRequest.open.get<{ status: number; data: City[] }>(
    '/CityArea/GetCityAreaData',
    undefined,
    { bare: true },
  )
  if (data.Data?.status !== 1) throw new Error('No cities')
  useAppStore().setCityAreaData(data.Data.data)
  return data.Data.data
}

// Regions of the storefront

export async function regionsGetCityList() {
  const { data } = await open.get<ServiceCity[]>('/Regions/GetCityList')
  if (data.Status !== 1 || !data.Data) throw new Error('No cities')
  useAppStore().setServiceCityData(data.Data)
  return data.Data
}

export async function regionsGetAreaList(query: { region_id: number }) {
  const { data } = await open.get<ServiceArea[]>('/Regions/GetAreaList', query)
  if (data.Status !== 1 || !data.Data) throw new Error('No areas')
  return data.Data
}

export const regionsGetCityByCoordinate = (query: { lat: number; lng: number }) =>
  device.get<{ AreaId: number }>('/Regions/GetCityByCoordinate', query)
