/** The route name and path of every page. `:x` is a parameter, `:x?` an optional one. Routes are matched in this order. */
export const pagePaths = {
  // App frame
  emptyPage: '/emptypage/',
  index: '/',
  myMsg: '/myMsg/',
  communityGas: '/communityGas/:comId?/:id?',
  informationStation: '/informationStation/:tab?',
  favorites: '/favorites/:tab?',
  collectionPayment: '/collectionPayment/:tab?',
  adDetail: '/adDetail/:BdId?',

  // Style guide
  Button: '/guideline/Button',
  input: '/guideline/input',
  List: '/guideline/List',
  Signs: '/guideline/Signs',
  Media: '/guideline/Media',
  Account: '/guideline/Account',
  PagedList: '/guideline/PagedList',
  PictureBar: '/guideline/PictureBar',
  Community: '/guideline/Community',
  Tool: '/guideline/Tool/:comId?/:tab?',

  // Community picker
  communityList: '/communityList/:pageName',

  // Sign-in
  memberLogin: '/member/memberLogin',
  guestMemberLogin: '/member/guestMemberLogin',
  memberSignUp: '/member/memberSignUp',
  forgetPassword: '/member/forgetPassword',

  // Settings
  setting: '/setting/',
  profile: '/setting/profile',
  profileEdit: '/setting/profileEdit',
  accountManage: '/setting/accountManage',
  changeAccount: '/setting/changeAccount',
  changePassword: '/setting/changePassword',
  verificationMail: '/setting/verificationMail',
  verificationMobilePhone: '/setting/verificationMobilePhone',
  invoiceSetting: '/setting/invoiceSetting',
  invoicePersonal: '/setting/invoicePersonal',
  interfaceAdsHide: '/setting/interfaceAdsHide',
  invoiceCompanyTaxID: '/setting/invoiceCompanyTaxID',
  invoiceDonate: '/setting/invoiceDonate',
  invoiceMobileBarcode: '/setting/invoiceMobileBarcode',
  profileShared: '/setting/profileShared',
  profileAddress: '/setting/profileAddress',
  notificationCheck: '/setting/notificationCheck',
  notificationDesc: '/setting/notificationDesc/:result',
  advancedAccountManage: '/setting/advancedAccountManage',
  socialAccountLink: '/setting/socialAccountLink',
  dataTransferProgress: '/setting/dataTransferProgress',
  transactionPIN: '/setting/transactionPIN',

  // Daily-life tools
  zoduzavoList: '/zoduzavo/zoduzavoList/:tabNum?/:iconId?/:forceEdit?/:typeId?',
  gasStationPrice: '/zoduzavo/gasStationPrice',
  gasStationList: '/zoduzavo/gasStationList',
  trainTime: '/zoduzavo/trainTime',
  trainTimeResult: '/zoduzavo/trainTimeResult',
  memberCards: '/zoduzavo/memberCards',
  memberCardDetail: '/zoduzavo/memberCardDetail/:cardId?/:memberCode?',
  zoduzavoInvoice: '/zoduzavo/zoduzavoInvoice',
  zoduzavoInvoiceV2: '/zoduzavo/zoduzavoInvoiceV2',
  zoduzavoInvoiceAward: '/zoduzavo/zoduzavoInvoiceAward',

  // Announcements
  announcementList: '/announcement/announcementList/:comId?',
  announcementDetail: '/announcement/announcementDetail/:id/:comId?',

  // Bonus points
  myBonus: '/myBonus/:tab?',
  redeemCoupons: '/myBonus/redeemCoupons/:couponId',

  // Community rules
  rulesList: '/rules/rulesList/:comId?',
  rulesDetail: '/rules/rulesDetail/:id',

  // Home services
  serviceCgyList: '/service/serviceCgyList/:typeId?/:regionId?',
  serviceIntro: '/service/serviceIntro/:serviceId',
  serviceOption: '/service/serviceOption/',
  serviceBooking: '/service/serviceBooking/',
  serviceContact: '/service/serviceContact/',
  serviceCheckout: '/service/serviceCheckout/',
  serviceOrderList: '/service/serviceOrderList/:tab?',
  serviceOrderDetail: '/service/serviceOrderDetail/:orderId/:orderSn?',
  serviceOrderQuotationDetail: '/service/serviceOrderQuotationDetail/:orderId',
  serviceRating: '/service/serviceRating/:orderId',
  serviceMode: '/service/serviceMode/:serviceMode',

  // Tickets
  myTickets: '/myTickets/',

  // Feedback
  feedbackList: '/feedback/feedbackList/:comId?',
  feedbackAdd: '/feedback/feedbackAdd/:comId?',
  feedbackDetail: '/feedback/feedbackDetail/:id/:comId?',

  // Community stores
  communityStoreList: '/communityStore/communityStoreList/:comId?',
  communityStoreDetail: '/communityStore/communityStoreDetail/:id',

  // Household activation
  barcode: '/barcode/',
  serialOpenTablet: '/barcode/serialOpenTablet',

  // Community information
  communityInfo: '/communityInfo/communityInfo/:comId?',
  communityDevice: '/communityInfo/communityDevice/:tabId?',
  communityPoint: '/communityInfo/communityPoint/:tabId?/:type?',

  // Order records
  orderRecord: '/orderRecord/orderRecord',
  paymentRecord: '/orderRecord/paymentRecord',

  // Meal orders. The first path also matches the second pattern, so it must stay first.
  orderFoodMyOrders: '/orderFood/:comId/myOrders',
  orderFood: '/orderFood/:comId/:tableNo?',

  // App information
  appInfo: '/appInfo/',
  appData: '/appInfo/appData',

  // Community main page
  communityMain: '/communityMain/:forceEdit?',
  communityEmpty: '/communityEmpty',
  calendar: '/calendar/',

  // Facilities
  facilityList: '/facility/facilityList/:comId?',
  facilityDetail: '/facility/facilityDetail/:id',
  facilityRecord: '/facility/facilityRecord/:comId?',
  facilityReservation: '/facility/facilityReservation/:comId?/:pfId?',

  // Votes
  voteList: '/vote/voteList/:tab?',
  voteDetail: '/vote/voteDetail/:id?/:tabletId?',
  voteResult: '/vote/voteResult/:id?/:tabletId?',
  voting: '/vote/voting/:id?/:tabletId?',

  // Message box
  messageBox: '/messageBox/:tab?',

  // Bills
  billList: '/billList/',
  billDetail: '/billDetail/:billId',
  billMode: '/billMode/:mode',
  paymentList: '/paymentList/:comId?',
  paymentDetail: '/paymentDetail/:bd_id',

  // Bank-collection bills
  billKGIDetail: '/billKGIDetail/:billId',
  billKGIMode: '/billKGIMode/:mode',

  // Chat
  chatList: '/chat/chatList/',
  chatDetail: '/chat/chatDetail/:roomId/:type',
  consultOrderList: '/chat/consultOrderList/:tab?',
  consultOrderDetail: '/chat/consultOrderDetail/:orderId',

  // Official stores
  officialStoreList: '/officialStore/officialStoreList',
  officialStoreDetail: '/officialStore/officialStoreDetail/:id',

  // Visitors
  visitorRegistration: '/visitor/visitorRegistration/:comId?',
  visitorRecord: '/visitor/visitorRecord/:comId?',
  visitorSuccess: '/visitor/visitorSuccess/:comId/:arriveTime',
  visitorNoService: '/visitor/visitorNoService',

  // Builder area
  constructionArea: '/constructionArea',
  constructionAnnouncementList: '/constructionAnnouncement/announcementList/:com_id?',
  constructionAnnouncementDetail: '/constructionAnnouncement/announcementDetail/:id/:com_id?',
  constructionMemberAuth: '/constructionMemberAuth',
  constructionCheckIn: '/constructionCheckIn',

  // Intercom
  intercomNoService: '/intercom/intercomNoService/:comId?',
  intercomNoInstall: '/intercom/intercomNoInstall/:comId?',
  intercomOpen: '/intercom/intercomOpen',

  // Appointed stores
  appointedStoreList: '/appointedStore/appointedStoreList',
  appointedStoreSearch: '/appointedStore/appointedStoreSearch/:keyword?',
  appointedStoreDetail: '/appointedStore/appointedStoreDetail/:id',
  appointedStoreServiceStop: '/appointedStore/appointedStoreServiceStop',
  appointedStoreOrderRecord: '/appointedStore/appointedStoreOrderRecord',

  // Community activities
  communityActivityList: '/communityActivity/communityActivityList/:tab?',
  assemblyDetail: '/communityActivity/unitOwnerAssembly/assemblyDetail/:id/:tab?',
  topicDetail: '/communityActivity/unitOwnerAssembly/topicDetail/:id/:topicId?',

  // Building alarms
  BAalertList: '/BAalertList/:comId?',
  BAalertDetail: '/BAalertDetail/:comId/:id',

  // Member upgrade
  memberUpgradeValidMemberUpgrade: '/member/upgrade/validMemberUpgrade',
  memberUpgradeLinkPhone: '/member/upgrade/linkPhone',
  memberUpgradePhoneMemberLogin: '/member/upgrade/phoneMemberLogin',
  memberUpgradeValidPhone: '/member/upgrade/validPhone',
  memberUpgradeLink3rdPhoneSignUp: '/member/upgrade/link3rdPhoneSignUp',
  memberUpgradeSyncMemberInfoFirst: '/member/upgrade/syncMemberInfoFirst',
  memberUpgradeSyncMemberInfoSecond: '/member/upgrade/syncMemberInfoSecond',
  memberUpgradeForgetPasswordStepSecond: '/member/upgrade/forgetPasswordStepSecond',
  memberUpgradeForgetPasswordStepThird: '/member/upgrade/forgetPasswordStepThird',

  // Family invitations
  inviteFamily: '/inviteFamily/inviteFamily',
  acceptInvite: '/inviteFamily/acceptInvite/:serialNum?/:community?/:tablet?',

  // Home security
  guard: '/guard/',
  guardRecord: '/guard/guardRecord/:comId?/:tabletId?',

  // Games
  gameCenter: '/gameCenter/gameCenter',
  giftInfo: '/gameCenter/giftInfo/:id/:filled/:giftName/:gameId',

  // Discussions
  discussion: '/discussion/:id',

  // Vehicle charging
  chargingStation: '/chargingStation',
  chargingStationInfo: '/chargingStation/chargingStationInfo/:comId?',
  chargingRecord: '/chargingStation/chargingRecord',
  chargingRecordInfo: '/chargingStation/chargingRecordInfo/:id?',
  chargingSettingSchedule:
    '/chargingStation/chargingSettingSchedule/:type/:chargerType/:tabletId/:contractMode/:connectorSn?',
  chargingScheduleHistory: '/chargingStation/chargingScheduleHistory/:scheduleId?',

  // Parcels
  postal: '/postal/:comId?/:tab?',
  smartLockerBarcode: '/smartLockerBarcode/:id?',
  smartLockerSchedule: '/smartLockerSchedule/:id',
  smartLockerBarcodeV2: '/smartLockerBarcodeV2/:id',
  smartLockerPostalList: '/smartLockerPostalList/:comId',

  // Cloud indoor unit
  cloudMachineIndex: '/cloudMachine',
  cloudMachineAlarmList: '/cloudMachine/AlarmList',

  // Wallet
  walletIndex: '/walletIndex/',

  // Inactive households
  awakeUserRight: '/awakeUser/awakeUserRight/:releaseTabletDate/:dayOfTheWeek/:pushTime',
  disableAccess: '/awakeUser/disableAccess/:disableReleaseTabletDate/:disableDayOfTheWeek/:disablePushTime',

  // Developer page
  rdLab: '/rdLab/',

  // Campaigns
  campaignBanner: '/campaign-banner/:pageId?',
} as const

/**
 * The names are the table's keys, so adding, renaming or removing an entry changes this union, and
 * code that uses a name no longer in it stops compiling. A name can't be worked out from its path:
 * `constructionAnnouncementList` belongs to a path whose fixed part ends in `announcementList`.
 * Upper and lower case count, as in `Button` and `input`. A name that arrives as plain text has to
 * be narrowed first, which `isPageIn` does.
 */
export type PageName = keyof typeof pagePaths

/**
 * Splits a path at its slashes into a union, one segment per recursion: `/discussion/:id` becomes
 * an empty string, `discussion` and `:id`. The leading slash gives the empty segment, which the
 * types below discard along with the fixed ones. This works only on literal types, so the table
 * needs its `as const`. Without it each path would be a plain `string`, no segment would be found,
 * and every page would seem to take no parameters.
 */
type Segments<Path> = Path extends `${infer First}/${infer Rest}` ? First | Segments<Rest> : Path
/**
 * The optional form has to be tested first, since `:tableNo?` also matches the second pattern and
 * would give a required parameter named `tableNo?`, question mark included. The conditional runs
 * on each member of the union separately, and `never` disappears from the result. For `orderFood`,
 * with the segments `orderFood`, `:comId` and `:tableNo?`, only `comId` remains.
 */
type RequiredIn<Segment> = Segment extends `:${string}?` ? never : Segment extends `:${infer Name}` ? Name : never
/**
 * The counterpart of `RequiredIn`: it keeps the segments that start with a colon and end in a
 * question mark, and strips both signs. For `orderFood` that leaves `tableNo`, while `:comId`
 * fails the pattern and becomes `never`. The mark must be the last character of the segment,
 * directly before the next slash or the end of the path, or the parameter would be taken as
 * required.
 */
type OptionalIn<Segment> = Segment extends `:${infer Name}?` ? Name : never

/**
 * Looks up the path, splits it and keeps the names that must be given: `roomId` and `type` for
 * `chatDetail`, and `never` for `index` or for a page with optional parameters only, such as
 * `postal`. Given a union of names, it merges the parameters of all of them, so `billDetail` with
 * `billMode` would ask for both `billId` and `mode`. That is why `SimplePageName` goes through the
 * pages one by one instead of passing `PageName` as a whole.
 */
export type RequiredParam<Name extends PageName> = RequiredIn<Segments<(typeof pagePaths)[Name]>>
/**
 * Gives `comId` and `tab` for `postal`, and `never` for a path without optional segments. `Params`
 * joins these names to the required ones but makes them partial, so a caller may leave them out
 * and a page has to cope with their absence. Moving the question mark in a path therefore shifts a
 * name between the two halves of `Params` and changes what callers must pass.
 */
type OptionalParam<Name extends PageName> = OptionalIn<Segments<(typeof pagePaths)[Name]>>

/** The parameters in a page's path. */
type Params<Name extends PageName, Value> = Record<RequiredParam<Name>, Value> &
  Partial<Record<OptionalParam<Name>, Value>>

/** The parameters that a caller may pass. An empty object type would accept any. */
export type PageParams<Name extends PageName, Value> = [keyof Params<Name, Value>] extends [never]
  ? Record<string, never>
  : Params<Name, Value>

/** The pages that can be opened by their name alone. */
export type SimplePageName = { [Name in PageName]: [RequiredParam<Name>] extends [never] ? Name : never }[PageName]

/** The type of a page's `f7route` prop. */
export interface PageRoute<Name extends PageName> {
  /**
   * The literal name of the page, tied to `params` through the same type argument. Use one name
   * for each `PageRoute`. With a union as the argument, `params` would demand the required
   * parameters of all the named pages at once, and checking `name` wouldn't narrow them. A union
   * of separate `PageRoute` types keeps each name with its own parameters.
   */
  name: Name
  /**
   * Values are text here, whatever type the caller passed, because they are typed as parts of a
   * path. An id has to be converted before it is compared with a number: `'12' === 12` is false.
   * Required names are plain strings, as `billId` is for `billDetail`, while optional ones, such
   * as `tab` for `postal`, may be undefined.
   */
  params: Params<Name, string>
  /**
   * Unlike `params`, the names here aren't checked against the path, so a misspelt one compiles
   * and reads as undefined. `Partial` makes each lookup `string | undefined`, which forces the
   * page to handle a parameter that wasn't sent. Values are text as well: a flag sent as `0`
   * arrives as `'0'`, which counts as true in a condition, so compare it with the expected text.
   */
  query: Partial<Record<string, string>>
}

/** Like `names.includes(page)`, for a name that comes as plain text. */
export const isPageIn = <Name extends PageName>(page: string, names: readonly Name[]): page is Name =>
  names.some((name) => name === page)
