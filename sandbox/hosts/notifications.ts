/*
 * Serves a phone's message box: three lists that can be loaded, counted, marked as read and
 * cleared. The calls go through `route`, which checks the phone, and then through `messagesOf`,
 * which decides what that phone may see. Read and removed states are lists of device codes on the
 * shared messages, so marking changes the world directly and affects one phone, not the member's
 * other ones.
 */
import { Refusal, type Fields, type Host, type Request, type Route } from '../endpoint.ts'
import type { Box, Message } from '../world/messages.ts'

const pageSize = 10
const day = 24 * 3_600_000

/** What a phone has in one of its lists, or in all of them. */
const messagesOf = ({ world, device }: Request, box?: Box) =>
  world.messages.filter(
    (message) =>
      (box === undefined || message.box === box) &&
      (message.to === undefined || message.to === device.member) &&
      (message.phone === undefined || message.phone === device.code) &&
      !message.removedOn.includes(device.code),
  )

/**
 * A message older than a day counts as read without being opened, unless it is kept unread. One
 * pushed 25 hours ago therefore adds nothing to the unread counts.
 */
const isRead = ({ device }: Request, { readOn, pushedAt, keptUnread }: Message) =>
  readOn.includes(device.code) || (!keptUnread && pushedAt < Date.now() - day)

/** Messages link to the sandbox's own sites by path; real ones have whole addresses. */
const withWholeAddresses = ({ header }: Request, data: Message['data']) =>
  JSON.parse(JSON.stringify(data).replaceAll('"/hosts/', `"http://${header('host')}/hosts/`)) as Message['data']

const show = (request: Request, message: Message) => ({
  Id: message.id,
  HasRead: isRead(request, message),
  PushingTime: new Date(message.pushedAt).toISOString(),
  Message: { Title: message.title, Body: message.body, Data: withWholeAddresses(request, message.data) },
  Files: message.files,
})

/**
 * Takes the first ten matches in the order of `world.messages`, so that list has to run from
 * newest to oldest for paging by time to work. Without `before`, the page starts at the top.
 */
const load = (request: Request, box: Box, before = Infinity) =>
  messagesOf(request, box)
    .filter(({ pushedAt }) => pushedAt < before)
    .slice(0, pageSize)
    .map((message) => show(request, message))

const count = (request: Request, box: Box) =>
  messagesOf(request, box).filter((message) => !isRead(request, message)).length

const countAll = (request: Request) => ({
  Notice: count(request, 'Notices'),
  News: count(request, 'News'),
  Sharing: count(request, 'Sharings'),
})

const visit = (request: Request) => ({
  Notices: load(request, 'Notices'),
  News: load(request, 'News'),
  Sharings: load(request, 'Sharings'),
  UnreadCount: countAll(request),
})

/** Notes messages as read or removed on this phone: those with the given ids, or all. */
function mark(list: 'readOn' | 'removedOn', request: Request, { box, ids }: { box?: Box; ids?: unknown }) {
  // Without a box the search covers all three lists, which lets the read calls work from ids
  // alone.
  for (const message of messagesOf(request, box)) {
    // Undefined ids mean everything, so a caller that wants a selection must pass a value. `flat`
    // lets a single number and a list share this test.
    if (ids === undefined || [ids].flat().includes(message.id)) message[list].push(request.device.code)
  }
}

/** Every call names the phone, which must be the token's own. */
const route = (operation: string, answer: (request: Request) => unknown, body: Fields = {}): Route => ({
  method: 'POST',
  path: `/NotificationBox/${operation}`,
  scheme: 'DovrinDeviceAuthenticationHandler',
  bare: true,
  body: { DeviceCode: 'text', ...body },
  answer(request) {
    if (request.text('DeviceCode') !== request.device.code) {
      throw new Refusal(403000, 'The DeviceCode is not that of the token')
    }
    // The marking calls return undefined, which is turned into null so that the answer is valid
    // JSON.
    return answer(request) ?? null
  },
})

const chosen = { NotificationIds: 'list' } as const

/**
 * A BeforeDateTime that can't be parsed gives NaN, which falls back to Infinity and so loads the
 * first page. Otherwise the app passes a time and gets messages strictly earlier than it.
 */
const routesOf = (box: Box) => [
  route(`Load${box}`, (request) => load(request, box, Date.parse(request.text('BeforeDateTime')) || Infinity), {
    BeforeDateTime: 'text?',
  }),
  route(`ReadAll${box}`, (request) => mark('readOn', request, { box })),
  route(`RemoveAll${box}`, (request) => mark('removedOn', request, { box })),
  route(
    `Remove${box}`,
    (request) => mark('removedOn', request, { box, ids: request.value('NotificationIds') }),
    chosen,
  ),
]

/** The message box of a phone. */
export const notifications: Host = {
  base: '/api',
  patch: ['POST'],
  routes: [
    route('RegisterCache', () => null),
    route('CountUnread', countAll),
    route('Visit', visit),
    route('ReadNotification', (request) => mark('readOn', request, { ids: request.value('NotificationId') }), {
      NotificationId: 'number',
    }),
    route(
      'BulkReadNotification',
      (request) => mark('readOn', request, { ids: request.value('NotificationIds') }),
      chosen,
    ),
    ...routesOf('Notices'),
    ...routesOf('News'),
    ...routesOf('Sharings'),
  ],
}
