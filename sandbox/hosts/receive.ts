import type { Host } from '../endpoint.ts'

/** The partner stores' own entrance to the main back end. */
export const receive: Host = { base: '/api', routes: [] }
