import { readFileSync } from 'node:fs'
import type { Host, Route } from './endpoint.ts'

const layout = readFileSync(`${import.meta.dirname}/sites/layout.html`, 'utf8')

/** A stand-in of a web site: the HTML of one file at every address, and its own routes under /api. */
export function site(file: string, title: string, routes: Route[] = []): Host {
  const body = readFileSync(file, 'utf8')
  const page = layout.replace('<title>', () => `<title>${title}`).replace('<body>', () => `<body>${body}`)
  return {
    base: '/api',
    versionless: true,
    isSite: true,
    routes,
    take(_, address, __, response) {
      if (address.startsWith('/api/')) return false
      response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' }).end(page)
      return true
    },
  }
}
