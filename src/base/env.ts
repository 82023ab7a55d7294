const settings = import.meta.env

const absolute = (address: string) => new URL(address, location.href).href

/** A host's base URL: VITE_HOSTS with the host's name in place of the `*`. */
const host = (name: string, path = '') => absolute((settings.VITE_HOSTS ?? '/hosts/*/').replace('*', name) + path)

/** All URLs, keys and ids that differ between builds. */
export const EnvConfig = {
  Mode: settings.VITE_MODE ?? 'prod',
  SecureKey: settings.VITE_SECURE_KEY ?? '',
  DovrinCoreAPI: host('core', 'api/'),
  ReceiveUrl: host('receive', 'api/'),
  SuggestionFormUrl: host('core', 'api/v3.41/App/RedirectPage?id=1'),
  ExternalAPI: host('external', 'api/ExternalControllers/'),
  OpenDataAPI: host('open-data', 'api/'),
  /** The public-transport open-data service, and the id and signing key that it issued to the app. */
  transportDataBaseAddress: absolute(settings.VITE_TRANSPORT_API ?? '/hosts/transport/MOTC/'),
  transportAppId: settings.VITE_TRANSPORT_ID ?? '',
  transportAppKey: settings.VITE_TRANSPORT_KEY ?? '',
  /** The railway's own timetable and fare page. */
  RailwayWebUrl: absolute(settings.VITE_RAILWAY_URL ?? '/hosts/railway/'),
  ServiceAccountSetAPI: host('accounts', 'api/'),
  NotificationAPI: host('notifications', 'api/'),
  ChatAPI: host('chat'),
  LiveAPI: host('live', 'api/'),
  AdAPI: host('ads', 'api/'),
  AdSettingAPI: host('ad-settings', 'api/'),
  /** The ad network account, used as the prefix of ad unit names. */
  AdUnits: settings.VITE_AD_UNITS ?? '',
  URECAPI: host('events', 'api/'),
  URECKey: settings.VITE_EVENTS_KEY ?? '',
  InfobipAPI: absolute(settings.VITE_PUSH_VENDOR_API ?? '/hosts/push-vendor/'),
  InfobipKey: settings.VITE_PUSH_VENDOR_KEY ?? '',
  InfobipApplicationCode: settings.VITE_PUSH_VENDOR_CODE ?? '',
  BillServiceAPI: host('bills', 'Api/'),
  BillServiceKGIAPI: host('bank-bills', 'api/'),
  /** Help page: questions about bills. */
  BillHelpUrl: host('help', 'dovrin/bills.html'),
  /** The e-wallet operator's web site. */
  PlusPayUrl: host('wallet'),
  /** The app store's page of another app, without its query. */
  OtherAppStoreUrl: 'https://play.google.com/store/apps/details',
  ActivityAPI: host('assemblies', 'App/UnitOwnerAssembly/'),
  CommunityActivityAPI: host('assemblies', 'App/UnitOwnerAssembly/'),
  ConstructionAPI: host('construction', 'api/'),
  ConstructionMobileWebUrl: host('construction-web'),
  BuilderAssetsUrl: host('files', 'Builder/Production/'),
  CustomCardIconUrl: host('files', 'QNP/familyCard/999.png'),
  /** The folder of the daily-life tools' icons. */
  ToolIconsUrl: host('files', 'QNP/zoduzavo/icons/'),
  /** The map service's directions page, without its query. */
  DirectionsUrl: 'https://www.google.com/maps/dir/',
  /** The map service's search page, which takes the query `q`. */
  MapSearchUrl: absolute(settings.VITE_MAP_SEARCH ?? 'https://www.google.com/maps'),
  /** The form for a partner store that doesn't grant its discount. */
  PartnerReportUrl: absolute(settings.VITE_PARTNER_REPORT_FORM ?? '/hosts/partner-reports/'),
  /** Help page: questions about the card wallet. */
  CardHelpUrl: host('help', 'dovrin/member-cards.html'),
  /** Where people apply for an e-invoice carrier (mobile barcode). */
  CarrierApplyUrl: 'https://www.einvoice.nat.gov.tw/APCONSUMER/BTC501W/',
  /** The service line for questions about invoice prizes. */
  PrizeLinePhone: settings.VITE_PRIZE_LINE ?? '',
  ECommerceAPI: host('ecommerce', 'api/'),
  ECommerceStaticAPI: host('ecommerce', 'api/'),
  ECommerceURI: host('cashier', '#/'),
  ECommerceWebURI: host('storefront'),
  ECommerceLogisticCategoryId: 110,
  CMSUrl: host('content', '#/'),
  TaxiUrl: host('taxi'),
  QuizWebUrl: host('quiz'),
  GameWebUrl: host('games'),
  /** Our online market. */
  MarketUrl: host('market'),
  /** Hosts redirect pages, which lead into the app or to sites that sign the user in through the app. */
  InAppPagesUrl: host('in-app-pages'),
  /** The outside form service whose forms may be prefilled with the member's data. */
  FormsUrl: absolute(settings.VITE_FORMS_URL ?? 'https://docs.google.com/forms/'),
  /** Our own web forms, which open in the in-app browser. */
  OwnFormsUrl: host('forms'),
  /** The forms in which residents wish for a feature and for a product. */
  GathrinFormUrl: absolute(settings.VITE_FEATURE_WISH_FORM ?? '/hosts/wish-forms/feature'),
  SGathrinFormUrl: absolute(settings.VITE_PRODUCT_WISH_FORM ?? '/hosts/wish-forms/product'),
  /** The add-friend page of a LINE account, without the account's id. */
  LineAddFriendUrl: absolute(settings.VITE_LINE_ADD_FRIEND ?? 'https://line.me/R/ti/p/'),
  /** LINE accounts of the customer service: the general one, and those of the service categories 5 and 199. */
  LineAccount: settings.VITE_LINE_ACCOUNT ?? '',
  LineAccountOfCategory5: settings.VITE_LINE_ACCOUNT_5 ?? '',
  LineAccountOfCategory199: settings.VITE_LINE_ACCOUNT_199 ?? '',
  /** LINE's own "add friend" button, and the chat with the customer service there. */
  LineAddFriendPicture: settings.VITE_LINE_ADD_FRIEND_PICTURE ?? '',
  LineSupportChatUrl: absolute(settings.VITE_LINE_SUPPORT_CHAT ?? 'https://line.me/R/oaMessage/'),
  /** The parcel carriers' public tracking pages, and the short links to them that members share. */
  KTJTrackingUrl: 'https://www.kerrytj.com/ZH/search/search_track.aspx',
  TCatTrackingUrl: 'https://www.t-cat.com.tw/inquire/trace.aspx',
  KTJTrackingLink: settings.VITE_KTJ_SHORT_LINK ?? host('go', 'track-ktj'),
  TCatTrackingLink: settings.VITE_TCAT_SHORT_LINK ?? host('go', 'track-tcat'),
  HelpUrl: host('help'),
  /** Help page: frequently asked questions. */
  FaqUrl: host('help', 'dovrin/faq.html'),
  /** Help page: "I got no verification code". */
  CodeHelpUrl: host('help', 'dovrin/verification-code.html'),
  /** Help page: "Push registration failed". */
  PushHelpUrl: host('help', 'dovrin/notifications.html'),
  /** Help page: "How do I activate my household?". */
  ActivationHelpUrl: host('help', 'dovrin/activation.html'),
  /** Help page: which cards Google Pay takes. */
  CardSupportUrl: host('help', 'dovrin/supported-cards.html'),
  /** The product's public web site. */
  ProductSiteUrl: host('help', 'dovrin/about-us.html'),
  /** The form with which a community asks for an intercom trial. */
  IntercomContactUrl: host('help', 'dovrin/intercom-trial.html'),
  /** The customer service chat. */
  CustomerServiceUrl: host('help', 'dovrin/customer-service.html'),
  /** The short link that members share to recommend the app. */
  DownloadUrl: host('help', 'dovrin/download.html'),
  /** The sender of verification e-mails. */
  NoReplyAddress: settings.VITE_NO_REPLY_ADDRESS ?? 'no-reply@dovrin.example',
  /** The national e-invoice platform. */
  EInvoiceUrl: 'https://www.einvoice.nat.gov.tw/',
  /** The form for feedback after leaving a household. */
  RemovalFeedbackUrl: host('help', 'dovrin/removal-feedback.html'),
  /** The public site with launchApp.html, which opens the app at a page. */
  LaunchPageUrl: host('launch'),
  /** Four digits that activate the demo household, also when written twice. Empty if there is none. */
  DemoSerial: settings.VITE_DEMO_SERIAL ?? '',
  /** Help page: "How do deposited items work?" */
  DepositHelpUrl: host('help', 'dovrin/deposited-items.html'),
  /** Help page: "What are coupons?" */
  CouponHelpUrl: host('help', 'dovrin/coupons.html'),
  /** Id of the gift for activating a first household. */
  HouseholdActivationGiftGuid: settings.VITE_HOUSEHOLD_GIFT ?? '',
  /** The form with which residents apply for a private EV charger. */
  PrivateChargerFormUrl: host('help', 'dovrin/private-charger.html'),
  DovrinDatabaseUrl: host('database'),
  VendorDatabaseUrl: host('vendor-database'),
  MaintenanceAnnouncementSystemUrl: host('maintenance'),
  MaintenanceAnnouncementSystemWSUrl: host('maintenance', 'ws').replace(/^http/, 'ws'),
  MaintenanceAnnouncementSystemKey: settings.VITE_MAINTENANCE_KEY ?? '',
}

export const getEnvData = (key: string) => new Map<string, string | number>(Object.entries(EnvConfig)).get(key)
