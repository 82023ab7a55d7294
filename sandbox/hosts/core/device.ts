import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { registerDevice } from '../../world/devices.ts'
import { profileDevices } from '../../world/views.ts'
import { dateText } from '../../world/world.ts'

function register({ world, text }: Request) {
  const about = { uuid: text('uuid'), pushId: text('fcmPushSn'), platform: text('device') }
  return { DeviceSn: registerDevice(world, { ...about, model: text('model'), system: text('version') }).code }
}

function deviceToken({ world, tokens, text }: Request) {
  const device = world.devices.find(({ code }) => code === text('DeviceCode'))
  if (!device) throw new Refusal(401000, '此裝置尚未註冊')
  const token = tokens.issue('device', device.code)
  return { Token: token.text, ExpiredAt: dateText(token.expires) }
}

function describe({ device, text }: Request) {
  Object.assign(device, { model: text('Model'), system: text('Version'), appVersion: text('AppVersion') })
  return true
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
    method: 'GET',
    path: '/Profile/getProfileDevice',
    scheme,
    query: { com_id: 'text', tablet_id: 'number' },
    answer: ({ world, device, number }) => profileDevices(world, device, number('tablet_id')),
  },
  { method: 'PUT', path: '/Device/UpdateUserLoginDate', scheme, answer: () => true },
  { method: 'POST', path: '/App/GetSystemMaintenance', answer: () => ({ SystemMaintenances: [] }) },
]
