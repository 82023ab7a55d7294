import { notPlayed, type Route } from '../../endpoint.ts'

/** Bills, the e-wallet, stores around, and tools. */
export const dailyLife: Route[] = [
  ...notPlayed(
    undefined,
    `GET /v3.27/BankFee/queryCommunityBankFeeList
    GET /v3.27/BankFee/queryCommunityBankFeeMain
    GET /TaiwanReceiptLottery/LastTwoStageNumber
    GET /Oil/GetOilPrice
    POST /App/GetOilStation
    GET /Resource/GetResource
    GET /Resource/GetResourceType
    GET /v3.1/Resource/Promote`,
  ),
  ...notPlayed(
    'CommunityUser',
    `GET /v3.22/Bill/Community
    GET /v3.22/Bill/Encryption/{billId}
    GET /v3.51/Bill/Processing
    GET /v3.51/Bill/Expired
    GET /Stores/FilterOrigLocationStoreList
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
    `GET /v3.5/FamilyMart/PlusPay/Token
    POST /v3.5/FamilyMart/PlusPay/Binding
    DELETE /v3.5/FamilyMart/PlusPay/Binding
    GET /v3.1/OfficialStores/ScoreRecord
    PUT /v3.1/OfficialStores/ScoreRecord
    POST /v3.1/OfficialStores/ScoreRecord
    GET /Resource/GetResourceKeep
    POST /Resource/CUResourceKeep`,
  ),
]
