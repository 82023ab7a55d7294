import { notPlayed, type Host } from '../endpoint.ts'
import { hub } from './chatHub.ts'

const scheme = 'Bearer'

/** Chat rooms. */
export const chat: Host = {
  ...hub,
  base: '/api',
  routes: [
    {
      method: 'GET',
      path: '/Room/UnreadCount',
      scheme,
      bare: true,
      answer: ({ member }) => ({ Count: member.unread.chat }),
    },
    {
      method: 'PUT',
      path: '/User/Subscribe',
      scheme,
      body: { ConnectionId: 'text' },
      answer: ({ chatHub, member, text }) => chatHub.subscribe(text('ConnectionId'), member.id),
    },
    ...notPlayed(
      scheme,
      `GET /v2/Room/Rooms
      GET /Message/Messages
      GET /Room/ReadCursors
      PUT /Room/ReadCursor
      PUT /Room/Subscribe
      DELETE /Room/Unsubscribe`,
    ),
  ],
}
