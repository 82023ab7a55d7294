/*
 * Shared helpers for tracking unread notices by household and for cutting a page out of a list.
 */
import type { Request } from '../../../endpoint.ts'
import type { World } from '../../../world/world.ts'

/** A notice that remembers which households haven't read it yet. */
export interface Readable {
  unreadFor: number[]
}

export const isUnread = ({ unreadFor }: Readable, households: number[]) =>
  unreadFor.some((id) => households.includes(id))

/**
 * Replaces each array instead of editing it, so another holder of the old array sees no change.
 */
export function markRead(notices: Readable[], households: number[]) {
  for (const notice of notices) notice.unreadFor = notice.unreadFor.filter((id) => !households.includes(id))
}

export const householdsIn = (world: World, community: string) =>
  world.households.filter((household) => household.community === community).map(({ id }) => id)

/**
 * An Offset past the end gives an empty page.
 */
export const pageOf = <Row>(rows: Row[], { number }: Request) =>
  rows.slice(number('Offset'), number('Offset') + number('MaxCount'))
