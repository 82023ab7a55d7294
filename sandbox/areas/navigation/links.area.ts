/*
 * Makes short links and follows them. A GET on /v3/ShortLink stores the long URL in a map kept per
 * world, and the go host looks the path up there and redirects, or answers 404 with a short text.
 */
import { randomBytes } from 'node:crypto'
import { defineData, type Area } from '../../area.ts'
import type { Host } from '../../endpoint.ts'
import { site } from '../../site.ts'

/** The long URLs by the path of their short link. */
const shortLinksIn = defineData(() => new Map<string, string>())

const shortLinkHost: Host = {
  base: '',
  isSite: true,
  routes: [],
  take({ world }, address, _, response) {
    const location = shortLinksIn(world).get(address)
    if (location) response.writeHead(302, { location }).end()
    else response.writeHead(404, { 'content-type': 'text/plain; charset=utf-8' }).end('找不到這個短網址')
    return true
  },
}

export default {
  title: '分享連結',
  hosts: { launch: site(`${import.meta.dirname}/launchApp.html`, 'Dovrin'), go: shortLinkHost },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3/ShortLink',
        scheme: 'CommunityUser',
        query: { url: 'text' },
        answer({ world, text, header }) {
          const path = `/${randomBytes(4).toString('hex')}`
          // new URL throws on text that is not an absolute URL, so such input is never stored. The
          // key keeps its leading slash to equal the address that the host looks up.
          shortLinksIn(world).set(path, new URL(text('url')).href)
          return { ShortLink: `http://${header('host')}/hosts/go${path}` }
        },
      },
    ],
  },
} satisfies Area
