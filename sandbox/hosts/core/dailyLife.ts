import { notPlayed, type Route } from '../../endpoint.ts'

/** Nearby stores. */
export const dailyLife: Route[] = [
  ...notPlayed(
    'CommunityUser',
    `GET /Stores/FilterOrigLocationStoreList
    GET /Stores/FilterStoreTypeByHasStores
    GET /Stores/VipCommunityFile
    GET /Stores/NotificationNewStores
    GET /Stores/NotificationNewSpecial
    GET /Stores/StoreDetail
    GET /Stores/UpdateClickThrough
    GET /Stores/FilterStoreScore
    POST /Stores/InsertStoreScore
    POST /Stores/UpdateStoreScore
    GET /v3.1/OfficialStores
    GET /v3.1/OfficialStores/type
    GET /v3.1/OfficialStores/AroundStores
    GET /v3.1/OfficialStores/NewStores
    POST /v3.1/OfficialStores/AddClick`,
  ),
  ...notPlayed(
    'CommunityUserToken',
    `GET /v3.1/OfficialStores/ScoreRecord
    PUT /v3.1/OfficialStores/ScoreRecord
    POST /v3.1/OfficialStores/ScoreRecord`,
  ),
]
