import { listOf } from '@/base/data'
import { ecRequest, externalRequest, openDataRequest } from '../hosts'
import { listFrom } from '../http'
import type { City, ServiceArea, ServiceCity } from '../records/places'
import { useAppStore } from '../store/appStore'

const { device, open } = ecRequest

/** Loads the cities and districts of addresses into the store. */
export async function cityAreaGetCityAreaData() {
  const { Data } = await externalRequest.open.get<{ status: number; data: City[] }>(
    '/CityArea/GetCityAreaData',
    undefined,
    { bare: true },
  )
  if (Data?.status !== 1) throw new Error('No cities')
  const cities = listOf(Data.data).map((city) => ({ ...city, area: listOf(city.area) }))
  useAppStore().cityAreaData = cities
  return cities
}

/** `result` is the address's postal code, and empty for an unknown address. */
export const openDataFind = (query: { address: string }) =>
  openDataRequest.open.get<{ result?: string | null }>('/find', query, { bare: true })

// Regions of the storefront

/** Loads the cities that have home services into the store. */
export async function regionsGetCityList() {
  const cities = listFrom(await open.get<ServiceCity[]>('/Regions/GetCityList'))
  useAppStore().serviceCityAreaData.city = cities
  return cities
}

export const regionsGetAreaList = async (query: { region_id: number }) =>
  listFrom(await open.get<ServiceArea[]>('/Regions/GetAreaList', query))

export const regionsGetCityByCoordinate = (query: { lat: number; lng: number }) =>
  device.get<{ AreaId: number }>('/Regions/GetCityByCoordinate', query)
