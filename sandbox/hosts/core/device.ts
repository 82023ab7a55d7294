/*
 * Registers phones, gives them access tokens, keeps their details and push ids current, and checks
 * that pushes arrive. A phone first registers and gets its code as DeviceSn; deviceToken then
 * turns a known device code into a token of the kind 'device'. Handlers on routes with a scheme
 * work on the `device` of the request, while the others find their phone by a code or token in the
 * body. The push test is a round trip: sendTestPush passes two tokens by different ways, and
 * confirmTestPush accepts them only together.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { addHouseholds, registerDevice } from '../../world/devices.ts'
import { pushTroubleIn, receivesTokenPushes } from '../../world/pushTrouble.ts'
import { dateText, findDevice } from '../../world/world.ts'

function register({ world, text }: Request) {
  const about = { uuid: text('uuid'), pushId: text('fcmPushSn'), platform: text('device') }
  return { DeviceSn: registerDevice(world, { ...about, model: text('model'), system: text('version') }).code }
}

function deviceToken({ world, tokens, text }: Request) {
  const device = findDevice(world, text('DeviceCode'))
  if (!device) throw new Refusal(401000, '此裝置尚未註冊')
  const token = tokens.issue('device', device.code)
  return { Token: token.text, ExpiredAt: dateText(token.expires) }
}

function describe({ device, text }: Request) {
  Object.assign(device, { model: text('Model'), system: text('Version'), appVersion: text('AppVersion') })
  return true
}

/**
 * A phone marked 'staleDevice' is refused before anything changes, so its mark stays and it is
 * refused again next time. Other trouble ends here, because the entry is deleted and the new push
 * id takes over.
 */
function renewPushId({ world, device, text }: Request) {
  const { byDevice } = pushTroubleIn(world)
  if (byDevice.get(device.code) === 'staleDevice') throw new Refusal(400000, '裝置資料不符')
  byDevice.delete(device.code)
  Object.assign(device, { pushId: text('fcmPushSn'), uuid: text('uuid') })
}

/** Takes the households over from the code that the same phone had before. */
function moveHouseholds({ world, device, text }: Request) {
  const former = findDevice(world, text('OriginalDeviceCode'))
  // Stopping for the same phone matters: otherwise the last step would empty the very list that
  // the households were just added to.
  if (!former || former === device) return
  addHouseholds(world, device, former.households)
  former.households = []
}

/**
 * Serves both as the start of the push message and as the purpose under which its token is passed
 * and redeemed.
 */
const testPush = '[notification]'

/**
 * The report token goes back in the answer even when no push is sent, so a missing push shows only
 * by the second token never reaching the phone.
 */
function sendTestPush({ world, codes, pushes, device }: Request) {
  if (receivesTokenPushes(world, device))
    pushes.send({ message: testPush + codes.pass(testPush, device.code) }, device.pushId)
  return codes.pass('report', device.code)
}

function confirmTestPush({ codes, text }: Request) {
  // Both tokens must lead to the same device code. The check for an empty `reported` comes first,
  // since two failed lookups could otherwise equal each other and count as a success.
  const reported = codes.redeem('report', text('Token'))
  if (!reported || codes.redeem(testPush, text('ValidToken')) !== reported) throw new Refusal(400000, '推播測試已失效')
}

const scheme = 'CommunityUser'

export const device: Route[] = [
  {
    method: 'POST',
    path: '/v3.46/Valid/ValidDevice',
    body: { uuid: 'text', fcmPushSn: 'text', device: 'text', version: 'text', model: 'text' },
    answer: register,
  },
  {
    method: 'POST',
    path: '/v3/Valid/CommunityUserAccessToken',
    body: { DeviceCode: 'text' },
    answer: deviceToken,
  },
  {
    method: 'PUT',
    path: '/v3.2/Valid/DeviceInfo',
    scheme,
    body: {
      Model: 'text',
      Version: 'text',
      AppVersion: 'text',
      MobileCountryCode: 'text?',
      MobileNetworkCode: 'text?',
    },
    answer: describe,
  },
  {
    method: 'POST',
    path: '/v3.46/Valid/RegisterDevicePlugin',
    scheme,
    body: { uuid: 'text', fcmPushSn: 'text', version: 'text', model: 'text', old_uuid: 'text?' },
    answer: renewPushId,
  },
  {
    method: 'POST',
    path: '/v3.33/Valid/synchronizeTablet',
    scheme,
    body: { OriginalDeviceCode: 'text' },
    answer: moveHouseholds,
  },
  { method: 'GET', path: '/Device/NotificationCheck', scheme, answer: sendTestPush },
  {
    method: 'PUT',
    path: '/Device/NotificationSuccessCallback',
    body: { Token: 'text', ValidToken: 'text' },
    answer: confirmTestPush,
  },
  {
    method: 'PUT',
    path: '/Device/NotificationFailCallback',
    body: { Token: 'text', UUID: 'text', Model: 'text', Pushsn: 'text' },
    answer: ({ codes, text }) => void codes.redeem('report', text('Token')),
  },
  {
    method: 'PUT',
    path: '/v4/Device/AdvertisingId',
    scheme,
    body: { Platform: 'number', AdvertisingId: 'text' },
    answer: () => true,
  },
  { method: 'PUT', path: '/Device/UpdateUserLoginDate', scheme, answer: () => true },
  {
    method: 'POST',
    path: '/App/GetSystemMaintenance',
    answer: ({ world }) => ({ SystemMaintenances: world.maintenances }),
  },
  {
    method: 'GET',
    path: '/Device/getFaqInfo',
    scheme,
    query: { model: 'text', device: 'text' },
    // The link is built from the host header, so it leads back to the address under which the
    // phone reached this server.
    answer: ({ header }) => `http://${header('host')}/hosts/help/dovrin/notifications.html`,
  },
]
