import type { Host } from '../endpoint.ts'
import { hub } from './chatHub.ts'

/** Chat rooms. Their routes are in areas/chat/. */
export const chat: Host = { ...hub, base: '/api', routes: [] }
