import { notPlayed, type Request, type Route } from '../../endpoint.ts'
import { findPerson } from '../../world/world.ts'

function readStation({ world, device }: Request) {
  const person = findPerson(world, device.member)
  if (person) person.unread.committee = false
}

const member = 'CommunityUserToken'
const device = 'CommunityUser'

/** What a community and the operator tell residents, and ask them. */
export const notices: Route[] = [
  { method: 'POST', path: '/v3.22/Quiz/Read', scheme: device, answer: readStation },
  ...notPlayed(
    member,
    `POST /v4/Construction/{constructionId}/CheckIn
    GET /v4/Construction/{constructionId}/Authorization/Redirect`,
  ),
  ...notPlayed(
    device,
    `GET /v3.24/Announcement/Community/List
    GET /v3.24/Announcement/Official/List
    GET /v3.24/Announcement/Official/Banner
    GET /v3.2/Announcement/Detail
    GET /Announcement/ComIds
    PUT /Announcement/ReadAll
    GET /CustomType/List
    GET /Statute/GetList
    GET /Statute/GetInfo
    PUT /Statute/ReadAll
    GET /v3.2/Feedback/List
    GET /v3.2/Feedback/Detail
    GET /v3.2/Feedback/FileLimited
    POST /v3.2/Feedback/Create
    GET /v3.25/BAAlert/Community/{communityId}/Event
    GET /v3.25/BAAlert/Community/{communityId}/Event/Badge
    GET /v3.25/BAAlert/Community/{communityId}/Event/{eventId}`,
  ),
]
