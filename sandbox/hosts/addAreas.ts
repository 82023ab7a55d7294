import type { Area } from '../area.ts'
import type { Host, Route } from '../endpoint.ts'

const endpointOf = ({ method, path }: Route) => `${method} ${path.replace(/\{\w+\}/g, '{}')}`

/** The hosts with what the areas add to them. An area's route replaces a `notPlayed` line for the same endpoint. */
export function addAreas(builtIn: Record<string, Host>, areas: Area[]) {
  const hosts = { ...builtIn }
  for (const area of areas) Object.assign(hosts, area.hosts)
  for (const [name, routes] of areas.flatMap((area) => Object.entries(area.routes ?? {}))) {
    const host = hosts[name]
    if (!host) throw new Error(`An area has routes for the unknown host ${name}`)
    const added = routes.map(endpointOf)
    const kept = host.routes.filter((route) => route.answer ?? !added.includes(endpointOf(route)))
    hosts[name] = { ...host, routes: [...kept, ...routes] }
  }
  return hosts
}
