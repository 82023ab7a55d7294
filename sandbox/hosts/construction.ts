import type { Host } from '../endpoint.ts'

/** Builders' announcements and services. Its routes are in areas/community/notices/. */
export const construction: Host = { base: '/api', patch: ['POST', 'DELETE'], routes: [] }
