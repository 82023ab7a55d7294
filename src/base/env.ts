const settings = import.meta.env

/** The address of a host: the setting VITE_HOSTS with the host's name in place of its star. */
const host = (name: string, path = '') =>
  new URL((settings.VITE_HOSTS ?? '/hosts/*/').replace('*', name) + path, location.href).href

/** Every address, key and id that differs between builds, and the only place that holds them. */
export const EnvConfig = {
  Mode: settings.VITE_MODE ?? 'prod',
  SecureKey: settings.VITE_SECURE_KEY ?? '',
  DovrinCoreAPI: host('core', 'api/'),
  ReceiveUrl: host('receive', 'api/'),
  SuggestionFormUrl: host('core', 'api/v3.41/App/RedirectPage?id=1'),
  ExternalAPI: host('external', 'api/ExternalControllers/'),
  OpenDataAPI: host('open-data', 'api/'),
  ServiceAccountSetAPI: host('accounts', 'api/'),
  NotificationAPI: host('notifications', 'api/'),
  ChatAPI: host('chat'),
  LiveAPI: host('live', 'api/'),
  AdAPI: host('ads', 'api/'),
  AdSettingAPI: host('ad-settings', 'api/'),
  URECAPI: host('events', 'api/'),
  BillServiceAPI: host('bills', 'Api/'),
  BillServiceKGIAPI: host('bank-bills', 'api/'),
  ActivityAPI: host('assemblies', 'App/UnitOwnerAssembly/'),
  CommunityActivityAPI: host('assemblies', 'App/UnitOwnerAssembly/'),
  ConstructionAPI: host('construction', 'api/'),
  ConstructionMobileWebUrl: host('construction-web'),
  BuilderAssetsUrl: host('files', 'Builder/Production/'),
  ECommerceAPI: host('ecommerce', 'api/'),
  ECommerceStaticAPI: host('ecommerce', 'api/'),
  ECommerceURI: host('cashier', '#/'),
  ECommerceWebURI: host('storefront'),
  ECommerceLogisticCategoryId: 110,
  CMSUrl: host('content', '#/'),
  TaxiUrl: host('taxi'),
  QuizWebUrl: host('quiz'),
  GameWebUrl: host('games'),
  MaintenanceAnnouncementSystemUrl: host('maintenance'),
  MaintenanceAnnouncementSystemWSUrl: host('maintenance', 'ws').replace(/^http/, 'ws'),
  MaintenanceAnnouncementSystemKey: settings.VITE_MAINTENANCE_KEY ?? '',
}

export const getEnvData = (key: string) => new Map<string, string | number>(Object.entries(EnvConfig)).get(key)
