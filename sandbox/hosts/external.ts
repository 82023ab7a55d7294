import type { Host } from '../endpoint.ts'
import { cities } from '../world/places.ts'

/** Lists that belong to no service. Its envelope is its own. */
export const external: Host = {
  base: '/api/ExternalControllers',
  routes: [
    { method: 'GET', path: '/CityArea/GetCityAreaData', bare: true, answer: () => ({ status: 1, data: cities }) },
  ],
}
