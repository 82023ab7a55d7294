import { Refusal, type Request, type Route } from './endpoint.ts'

/** The first part of a node's name is that of its database. */
function writeNode({ databases, text }: Request) {
  const [name, ...path] = text('node').split('/')
  const database = Object.entries(databases).find(([known]) => known === name)?.[1]
  if (!database || !path.length) throw new Refusal(400000, 'A node is named like database/ECDovrin/CategoryCornerMark')
  database.write(path, JSON.parse(text('json')))
}

/** What people and tests do to the hosts that keep connections open. */
export const liveRoutes: Route[] = [
  { method: 'DELETE', path: '/connections', bare: true, answer: ({ connections }) => ({ cut: connections.cut() }) },
  { method: 'PUT', path: '/nodes', body: { node: 'text', json: 'text' }, answer: writeNode },
  {
    method: 'POST',
    path: '/announcements',
    body: { topic: 'text', title: 'text', message: 'text', startAtUtc: 'text?', endAtUtc: 'text?' },
    answer: ({ announcements, text }) =>
      announcements.publish({
        topic: text('topic'),
        title: text('title'),
        message: text('message'),
        startAtUtc: text('startAtUtc'),
        endAtUtc: text('endAtUtc'),
      }),
  },
  { method: 'DELETE', path: '/announcements', answer: ({ announcements }) => announcements.withdraw() },
]
