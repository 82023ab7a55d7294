/*
 * Describes the community tools and translates between the ways of naming them. A tile arrives as
 * a type and an id, which together select an entry with its name, icon, page and analytics label.
 * From a page name the way leads to the service key and on to the service type id: `facilityList`
 * gives `reservation`, which gives 5, although the tool's own id is 51. The tables are constants,
 * so the lookups can run in any order, and they answer undefined for what they don't hold.
 */
import type { PageName } from '@/base/pagePaths'
import type { toolIcons } from './toolIcons'
import type zhTW from './zhTW.json'

// The back end numbers community features twice: by tool id and by service type id. Only the service key joins the two.

/** The kinds of community tool: built in, an advertising tile, or a partner's. */
export const CommunityMainServiceType = { GENERAL: 1, AD: 2, SPECIAL: 255 } as const

/**
 * Only the two raw names are required. A tool can do without a page, as the smart locker does, or
 * even without a name and an icon, as tool 60 does, so callers must allow for each gap.
 */
export interface CommunityTool {
  /** The back end's own description; never shown. */
  rawZhName: string
  /** The service key. */
  rawEnName: string
  /** The key of the tile's name in `CommunityMain.ServiceName`. */
  i18nKey?: keyof typeof zhTW.CommunityMain.ServiceName
  /**
   * The type ties this to the keys of `toolIcons`, so a misspelt icon fails the type check. As
   * only the type is imported, the catalogue doesn't load the icons themselves. Two tools may
   * share an icon, as the two intercoms do.
   */
  iconName?: keyof typeof toolIcons
  /** The page that a tap opens. */
  routerName?: PageName
  /** The label of the analytics event "community_tool". */
  firebaseLogName?: string
  /**
   * Left out means no. The flag is only data here: whoever opens the tool has to act on it.
   */
  isLoginRequired?: boolean
}

/**
 * Keyed by tool id. The brackets around -1 are needed because a negative number can't be a plain
 * property name. A `rawEnName` must be spelt exactly as in `serviceTypeIds`, capitals and hyphens
 * included, or the tool loses its service type id. The analytics label is independent of it: tool
 * 52 has the key `statute` and the label `terms`.
 */
const CommunityToolCatalogue: Record<number, CommunityTool> = {
  [-1]: {
    rawZhName: '建設專區',
    rawEnName: 'builderArea',
    i18nKey: 'BuilderArea',
    iconName: 'builder',
    routerName: 'constructionArea',
    firebaseLogName: 'builderArea',
  },
  2: {
    rawZhName: '管理費',
    rawEnName: 'fee',
    i18nKey: 'Fee',
    iconName: 'operation-fee',
    routerName: 'billList',
    firebaseLogName: 'billList',
  },
  10: {
    rawZhName: '社區投票',
    rawEnName: 'vote',
    i18nKey: 'Vote',
    iconName: 'vote',
    routerName: 'voteList',
    firebaseLogName: 'vote',
  },
  23: {
    rawZhName: '區權會',
    rawEnName: 'communityActivity',
    i18nKey: 'UnitOwnerAssembly',
    iconName: 'unit-owner-assembly',
    routerName: 'communityActivityList',
    firebaseLogName: 'UnitOwnerAssembly',
  },
  24: {
    rawZhName: '社區告警',
    rawEnName: 'BA-Alert',
    i18nKey: 'BAAlert',
    iconName: 'ba',
    routerName: 'BAalertList',
    firebaseLogName: 'BA-Alert',
  },
  30: {
    rawZhName: '社區充電',
    rawEnName: 'EVCharging',
    i18nKey: 'EVCharging',
    iconName: 'ev-charging',
    routerName: 'chargingStation',
    firebaseLogName: 'EVcharging',
  },
  33: {
    rawZhName: '意見反映',
    rawEnName: 'feedback',
    i18nKey: 'Feedback',
    iconName: 'feedback',
    routerName: 'feedbackList',
    firebaseLogName: 'feedback',
  },
  38: {
    rawZhName: '訪客管理(純軟) - DovrinApp入口',
    rawEnName: 'guest',
    i18nKey: 'Guest',
    iconName: 'visitor',
    routerName: 'visitorRegistration',
    firebaseLogName: 'guest',
  },
  42: {
    rawZhName: '智慧櫃',
    rawEnName: 'smartLocker',
    i18nKey: 'SmartLocker',
    iconName: 'smart-locker',
    firebaseLogName: 'smartLocker',
  },
  43: {
    rawZhName: '雲端室內機',
    rawEnName: 'TravikGuardSetting',
    i18nKey: 'CloudMachine',
    iconName: 'security-console',
    routerName: 'cloudMachineIndex',
    firebaseLogName: 'cloudMachine',
  },
  46: {
    rawZhName: '社區公告',
    rawEnName: 'announcement',
    i18nKey: 'Announcement',
    iconName: 'bulletboard',
    routerName: 'announcementList',
    firebaseLogName: 'announcementList',
  },
  47: {
    rawZhName: '個人通知',
    rawEnName: 'community_push',
    i18nKey: 'MyMsg',
    iconName: 'personal-msg',
    routerName: 'myMsg',
    firebaseLogName: 'myMsg',
  },
  48: {
    rawZhName: '寄放物品',
    rawEnName: 'collection_payment',
    i18nKey: 'CollectionPayment',
    iconName: 'temporary-item',
    routerName: 'collectionPayment',
    firebaseLogName: 'collectionPayment',
  },
  49: {
    rawZhName: '郵務管理',
    rawEnName: 'postal',
    i18nKey: 'Postal',
    iconName: 'package',
    routerName: 'postal',
    firebaseLogName: 'postal',
  },
  51: {
    rawZhName: '公設預約',
    rawEnName: 'reservation',
    i18nKey: 'Facility',
    iconName: 'booking-facilities',
    routerName: 'facilityList',
    firebaseLogName: 'reservation',
  },
  52: {
    rawZhName: '規約辦法',
    rawEnName: 'statute',
    i18nKey: 'Rules',
    iconName: 'rules',
    routerName: 'rulesList',
    firebaseLogName: 'terms',
  },
  53: {
    rawZhName: '行事曆',
    rawEnName: 'calendar',
    i18nKey: 'Calendar',
    iconName: 'schedule',
    routerName: 'calendar',
    firebaseLogName: 'calendar',
  },
  54: {
    rawZhName: '瓦斯抄表',
    rawEnName: 'gas',
    i18nKey: 'Gas',
    iconName: 'gas',
    routerName: 'communityGas',
    firebaseLogName: 'gas',
  },
  55: {
    rawZhName: '周邊店家',
    rawEnName: 'surrounding_stores',
    i18nKey: 'SurroundingStores',
    iconName: 'nearby-shops',
    routerName: 'communityStoreList',
    firebaseLogName: 'stores',
  },
  57: {
    rawZhName: '對講機',
    rawEnName: 'intercom',
    i18nKey: 'Intercom',
    iconName: 'talkie',
    routerName: 'intercomNoService',
    firebaseLogName: 'intercom',
  },
  60: { rawZhName: '緊急求救', rawEnName: 'intercomEmergency' },
  64: {
    rawZhName: '社區點餐',
    rawEnName: 'orderFood',
    i18nKey: 'OrderFood',
    iconName: 'public-restaurant',
    routerName: 'orderFood',
    firebaseLogName: 'orderFood',
    isLoginRequired: true,
  },
}

/**
 * These ids overlap with the general ones: 2 is an intercom here and the management fee above.
 * That is why an id means nothing without its type.
 */
const SpecialCommunityToolCatalogue: Record<number, CommunityTool> = {
  1: {
    rawZhName: '環境資訊',
    rawEnName: 'corvaneWeatherStation',
    iconName: 'weather-station',
    firebaseLogName: 'corvaneWeatherStation',
  },
  2: {
    rawZhName: 'Corvane對講機',
    rawEnName: 'corvaneIntercom',
    iconName: 'talkie',
    firebaseLogName: 'corvaneIntercom',
  },
}

/** Undefined for an advertising tile and for a tool that this version doesn't know. */
export function getCommunityToolInfo(type: number, id: number): CommunityTool | undefined {
  // An unknown id gives undefined here as well, since the table has no entry for it.
  if (type === CommunityMainServiceType.GENERAL) return CommunityToolCatalogue[id]
  return type === CommunityMainServiceType.SPECIAL ? SpecialCommunityToolCatalogue[id] : undefined
}

/**
 * Searches the general tools only, and takes the first match. No two of them share a page at
 * present; if two did, the higher id would never be found. A page that belongs to no tool, such as
 * `paymentList`, gives undefined.
 */
export const serviceKeyOfPage = (pageName: string) =>
  Object.values(CommunityToolCatalogue).find(({ routerName }) => routerName === pageName)?.rawEnName

/** The tool id for each `toolKey` of a tool page. */
export const CommunityToolId = {
  announcement: 46,
  bill: 2,
  builderArea: -1,
  calendar: 53,
  collectionPayment: 48,
  communityActivity: 23,
  facility: 51,
  feedback: 33,
  gas: 54,
  myMsg: 47,
  postal: 49,
  rules: 52,
  store: 55,
  visitor: 38,
  vote: 10,
} as const

/**
 * Don't mix these numbers with tool ids, as both ranges overlap: 23 is EV charging here, but the
 * owners' assembly as a tool id. Some keys here, such as `SIP`, have no tool in the catalogue.
 */
const serviceTypeIds = new Map(
  Object.entries({
    announcement: 1,
    postal: 2,
    collection_payment: 3,
    community_push: 4,
    reservation: 5,
    vote: 6,
    gas: 7,
    statute: 8,
    calendar: 9,
    feedback: 10,
    fee: 11,
    surrounding_stores: 12,
    weatherStation: 14,
    SIP: 15,
    intercom: 16,
    guest: 17,
    appointedStore: 18,
    communityActivity: 19,
    'BA-Alert': 20,
    zoduzavo: 21,
    TravikGuardSetting: 22,
    EVCharging: 23,
  }),
)

/**
 * Undefined for a tool without a service type, such as `smartLocker` or `orderFood`.
 */
export const getCommunityServiceTypeId = (serviceKey: string) => serviceTypeIds.get(serviceKey)
