import { Refusal, type Host, type Request } from '../endpoint.ts'
import { findPerson } from '../world/world.ts'

const scheme = 'DovrinDeviceAuthenticationHandler'
const body = { DeviceCode: 'text' } as const

function ownCode({ device, text }: Request) {
  if (text('DeviceCode') !== device.code) throw new Refusal(403000, 'The DeviceCode is not that of the token')
}

function countUnread(request: Request) {
  ownCode(request)
  const { world, device } = request
  const unread = findPerson(world, device.member)?.unread
  return { Notice: unread?.notices ?? 0, News: unread?.news ?? 0, Sharing: unread?.sharings ?? 0 }
}

/** The message box, kept per phone. */
export const notifications: Host = {
  base: '/api',
  patch: ['POST'],
  routes: [
    { method: 'POST', path: '/NotificationBox/RegisterCache', scheme, body, answer: ownCode },
    { method: 'POST', path: '/NotificationBox/CountUnread', scheme, body, bare: true, answer: countUnread },
  ],
}
