/*
 * Merges the areas' hosts and routes into a copy of the built-in hosts.
 */
import type { Area } from '../area.ts'
import type { Host } from '../endpoint.ts'

/** The hosts with what the areas add to them. */
export function addAreas(builtIn: Record<string, Host>, areas: Area[]) {
  const hosts = { ...builtIn }
  // Hosts come before routes, so an area can extend another area's host.
  for (const area of areas) Object.assign(hosts, area.hosts)
  for (const [name, routes] of areas.flatMap((area) => Object.entries(area.routes ?? {}))) {
    const host = hosts[name]
    if (!host) throw new Error(`An area has routes for the unknown host ${name}`)
    // A new object keeps the built-in host unchanged.
    hosts[name] = { ...host, routes: [...host.routes, ...routes] }
  }
  return hosts
}
