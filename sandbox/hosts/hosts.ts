/*
 * Gathers the built-in hosts in one record, lets the areas extend it, and looks hosts up by the
 * name in their address. Some entries have no routes of their own and just reserve a name and a
 * base path.
 */
import type { Host } from '../endpoint.ts'
import { areas } from '../loadAreas.ts'
import { accounts } from './accounts.ts'
import { addAreas } from './addAreas.ts'
import { adService } from './ads.ts'
import { adSettings } from './adSettings.ts'
import { chat } from './chat.ts'
import { construction } from './construction.ts'
import { core } from './core.ts'
import { databaseHost } from './database.ts'
import { ecommerce } from './ecommerce.ts'
import { events } from './events.ts'
import { external } from './external.ts'
import { fileHost } from './files.ts'
import { maintenance } from './maintenance.ts'
import { notifications } from './notifications.ts'
import { pushVendor } from './pushVendor.ts'
import { receive } from './receive.ts'
import { sites } from './sites.ts'

/**
 * The sites are spread last, so a site that shares a name with an entry above would replace it.
 */
const builtIn: Record<string, Host> = {
  core,
  receive,
  accounts,
  notifications,
  chat,
  ecommerce,
  maintenance,
  database: databaseHost('database'),
  'vendor-database': databaseHost('vendor-database'),
  external,
  'open-data': { base: '/api', versionless: true, routes: [] },
  live: { base: '/api', routes: [] },
  ads: adService,
  'ad-settings': adSettings,
  events,
  'push-vendor': pushVendor,
  assemblies: { base: '/App/UnitOwnerAssembly', routes: [] },
  files: fileHost,
  construction,
  ...sites,
}

/** Every host under its name in the address `/hosts/<name>/`. */
export const hosts = addAreas(builtIn, areas)

/**
 * The own-property check keeps names such as "constructor" from finding something inherited from
 * Object; they give undefined like other unknown names.
 */
export const findHost = (name: string) => (Object.hasOwn(hosts, name) ? hosts[name] : undefined)
