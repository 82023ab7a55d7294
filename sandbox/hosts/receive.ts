import { notPlayed, type Host } from '../endpoint.ts'

/** The partner stores' own entrance to the main back end. */
export const receive: Host = {
  base: '/api',
  routes: notPlayed(
    'CommunityUserToken',
    `GET /v3.22/Brellan/Area
    GET /v3.22/Brellan/Category
    GET /v3.22/Brellan/Store
    GET /v3.22/Brellan/Store/{storeId}`,
  ),
}
