import type { Host } from '../endpoint.ts'
import { accounts } from './accounts.ts'
import { core } from './core.ts'
import { ecommerce } from './ecommerce.ts'
import { notifications } from './notifications.ts'

const chat: Host = {
  base: '/api',
  routes: [
    {
      method: 'GET',
      path: '/Room/UnreadCount',
      scheme: 'Bearer',
      bare: true,
      answer: ({ member }) => ({ Count: member.unread.chat }),
    },
  ],
}

/** Announces outages. None is planned. */
const maintenance: Host = {
  base: '/api',
  versionless: true,
  routes: [
    {
      method: 'GET',
      path: '/Provider/DovrinApp/Message',
      scheme: 'ApiKey',
      query: { ComId: 'text?' },
      bare: true,
      answer: () => ({ hasMessage: false, mqMessages: [] }),
    },
  ],
}

/** Every host under its name in the address `/hosts/<name>/`. */
export const hosts: Record<string, Host> = {
  core,
  receive: { base: '/api', routes: [] },
  accounts,
  notifications,
  chat,
  ecommerce,
  maintenance,
  external: { base: '/api/ExternalControllers', routes: [] },
  'open-data': { base: '/api', routes: [] },
  live: { base: '/api', routes: [] },
  ads: { base: '/api', patch: ['POST', 'PUT', 'DELETE'], routes: [] },
  events: { base: '/api', routes: [] },
  bills: { base: '/Api', routes: [] },
  'bank-bills': { base: '/api', routes: [] },
  assemblies: { base: '/App/UnitOwnerAssembly', routes: [] },
  construction: { base: '/api', patch: ['POST', 'DELETE'], routes: [] },
}

export const findHost = (name: string) => (Object.hasOwn(hosts, name) ? hosts[name] : undefined)
