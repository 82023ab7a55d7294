import type { Request, Route } from '../../endpoint.ts'
import { findPerson } from '../../world/world.ts'

function readStation({ world, device }: Request) {
  const person = findPerson(world, device.member)
  if (person) person.unread.committee = false
}

const device = 'CommunityUser'

/** What a community and the operator tell residents, and ask them. */
export const notices: Route[] = [{ method: 'POST', path: '/v3.22/Quiz/Read', scheme: device, answer: readStation }]
