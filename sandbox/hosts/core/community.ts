/*
 * Answers what a device sees of its communities and lets it choose a default one. The households
 * opened on the device decide which communities it may pick, and the other routes pass the world
 * and the device on to shared views.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { householdsOf } from '../../world/devices.ts'
import { communityInfo, communityList, profileInfo } from '../../world/views.ts'
import { findPerson } from '../../world/world.ts'

function setDefault({ world, device, text }: Request) {
  // The first household in the community is enough, since only its community is stored.
  const household = householdsOf(world, device).find(({ community }) => community === text('communityId'))
  if (!household) throw new Refusal(404001, '此裝置沒有開通這個社區')
  device.defaultCommunity = household.community
}

const scheme = 'CommunityUser'

export const community: Route[] = [
  {
    method: 'GET',
    path: '/Community/GetUserCommunityList',
    scheme,
    answer: ({ world, device }) => communityList(world, device),
  },
  { method: 'PUT', path: '/Community/SetUserDefaultCommunity/{communityId}', scheme, answer: setDefault },
  {
    method: 'GET',
    path: '/CommunityMain/GetCommunityInfo',
    scheme,
    answer: ({ world, device }) => communityInfo(world, device),
  },
  {
    method: 'GET',
    path: '/v4.0/Profile/GetProfileInfo',
    scheme,
    answer: ({ world, device }) => profileInfo(world, device),
  },
  {
    method: 'GET',
    path: '/v3.23/Committee/Unread',
    scheme,
    // A device without a member has nothing unread, so it answers false.
    answer: ({ world, device }) => ({ HasUnread: findPerson(world, device.member)?.unread.committee ?? false }),
  },
]
