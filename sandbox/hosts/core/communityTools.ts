/*
 * Tells the app which tools each community has, how much is unread in them, and which ones members
 * wish for. Everything starts from ownCommunities, which narrows the world to the device's
 * communities and puts current unread counts in place of their tools. In those counts a missing
 * tool means not open and 0 means open with nothing unread, and most routes rest on this
 * difference.
 */
import type { Scheme } from '../../auth.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { toolBadges } from '../../world/badges.ts'
import type { Community } from '../../world/communities.ts'
import { residentServices, tools } from '../../world/communityTools.ts'
import { householdsOf } from '../../world/devices.ts'
import { hasOrderNews } from '../../world/orders.ts'
import { findDevice, findPerson } from '../../world/world.ts'

/**
 * Returns shallow copies in which tools is replaced. Writing to a copy's tools doesn't reach the
 * world, but nested objects such as wishes are still the stored ones.
 */
function ownCommunities({ world, device }: Pick<Request, 'world' | 'device'>) {
  const households = householdsOf(world, device)
  return world.communities
    .filter(({ id }) => households.some(({ community }) => community === id))
    .map((community) => ({ ...community, tools: toolBadges(world, community, households) }))
}

/**
 * An unknown community is refused in the same way as one that isn't on this device.
 */
function ownCommunity(request: Request, id: string) {
  const community = ownCommunities(request).find((community) => community.id === id)
  if (!community) throw new Refusal(404001, '此裝置沒有開通這個社區')
  return community
}

/**
 * Sums over the tools: counts of 3, 0 and 4 give 7.
 */
const unreadOf = (community: Community) => Object.values(community.tools).reduce((sum, count) => sum + count, 0)

/** The server counts no further. */
const badgeLimit = 10
/**
 * Exactly 10 shows 10 without OverLimit, while 12 shows 10 with it.
 */
const totalOf = (count: number) => ({ BadgeTotal: Math.min(count, badgeLimit), OverLimit: count > badgeLimit })

/**
 * The two addresses start empty, and a caller that has them spreads the tile and overrides them.
 */
const tile = (Id: number, CommunityMainServiceType: number, Name: string) => ({
  Id,
  CommunityMainServiceType,
  Name,
  IconUrl: '',
  AdUrl: '',
})

/** A tool that the app doesn't know yet, an advertising tile, and the partner's tools where there is a builder. */
const otherTiles = ({ fileUrl }: Request, { builder, tools }: Community) => [
  tile(99, 1, '寵物登記'),
  ...(60 in tools ? [tile(60, 1, '緊急求救')] : []),
  { ...tile(46, 2, '住戶優惠'), IconUrl: fileUrl('/communityTools/offer.png'), AdUrl: 'app://LS_A_Clist' },
  ...(builder ? [tile(1, 255, '環境資訊'), tile(2, 255, '建商對講機')] : []),
]

const residentTiles = ({ fileUrl }: Request) =>
  residentServices.map(({ id, category, name }) => ({
    Id: id,
    Name: name,
    IconUrl: fileUrl(`/residentServices/${id}.png`),
    AdUrl: `app://LS_A_Clist?type=${category}`,
    GaEventName: 'resident_service',
    GaValue: name,
  }))

/** Opened from the parcels, without a tile of its own. */
const smartLocker = 42

/** All tools, for somebody without a community as something to wish for. */
function services(request: Request) {
  const { device, text } = request
  // Without a ComId there is no community, so has is false throughout and every tool lands among
  // the unimported ones.
  const community = text('ComId') ? ownCommunity(request, text('ComId')) : undefined
  // Compares with undefined because a count of 0 still means that the tool is open.
  const has = (id: number) => community?.tools[id] !== undefined
  return {
    ImportedServices: [
      ...tools.filter(({ id }) => has(id) && id !== smartLocker).map(({ id, name }) => tile(id, 1, name)),
      ...(community ? otherTiles(request, community) : []),
    ],
    UnimportedServices: tools
      .filter(({ id }) => !has(id))
      .map(({ id }) => {
        // A tool that nobody has wished for has no entry yet, hence the empty list.
        const wishes = community?.wishes[id] ?? []
        return {
          CommunityMainPluginTypeId: id,
          HopeCount: wishes.length,
          IsHoped: device.member !== undefined && wishes.includes(device.member),
          IsRecommend: id === smartLocker,
          BrickDetailId: `2500${id}`,
        }
      }),
    ImportedResidentServices: community && !community.builder ? residentTiles(request) : null,
  }
}

/**
 * Without a filter every open tool is kept. Keys of an object are text, so they are turned back
 * into numbers before the comparison.
 */
function badges(request: Request, wanted?: (id: number) => boolean) {
  const counts = Object.entries(ownCommunity(request, request.text('comId')).tools)
  return {
    Services: counts
      .map(([id, count]) => ({ Id: Number(id), Count: Math.min(count, badgeLimit), OverLimit: count > badgeLimit }))
      .filter(({ Id }) => wanted?.(Id) ?? true),
  }
}

/**
 * Turns ['33', '49'] into [33, 49]. Anything but a list counts as empty.
 */
const idsIn = (list: unknown) => (Array.isArray(list) ? list.map(Number) : [])

function wish(request: Request) {
  const { member, text, number } = request
  // This wishes is the stored object, so the assignment below changes the world, although the
  // community itself is a copy.
  const { tools, wishes } = ownCommunity(request, text('comId'))
  const tool = number('serviceId')
  if (tools[tool] !== undefined) throw new Refusal(400000, '社區已開通此功能')
  // The set counts a member once however often they wish, and the first wish creates the list.
  wishes[tool] = [...new Set([...(wishes[tool] ?? []), member.id])]
}

/** Which of the phone's communities have a tool. */
const openIn = (request: Request, tool?: number) =>
  ownCommunities(request).map(({ id, tools }) => ({
    comId: id,
    isCheck: tool !== undefined && tools[tool] !== undefined,
  }))

/** The unread count of one tool in each community, for a phone that names itself by its code. */
const unreadByCode =
  (tool: number) =>
  ({ world, text }: Request) => {
    const device = findDevice(world, text('code'))
    // An unknown code gives an empty list and no refusal.
    const communities = device ? ownCommunities({ world, device }) : []
    // Here a tool that isn't open shows 0, the same as one with nothing unread.
    return communities.map(({ id, tools }) => ({ com_id: id, total: tools[tool] ?? 0 }))
  }

/**
 * MyCommunity lights up on the first community with something unread. Lobby falls back to false
 * when nobody is signed in.
 */
function homeBadges(request: Request) {
  const person = findPerson(request.world, request.device.member)
  return {
    Badges: [
      { Name: 'MyCommunity', HasBadge: ownCommunities(request).some((community) => unreadOf(community) > 0) },
      { Name: 'Lobby', HasBadge: person?.unread.committee ?? false },
      { Name: 'HomeService', HasBadge: hasOrderNews(request.world, request.device.member) },
    ],
  }
}

const device = 'CommunityUser'
const member = 'CommunityUserToken'
const bySignIn: Scheme[] = [member, device]
const path = '/v4/CommunityMainService'

export const communityTools: Route[] = [
  {
    method: 'GET',
    path: `${path}/Community/Services`,
    scheme: bySignIn,
    query: { ComId: 'text?' },
    answer: services,
  },
  {
    method: 'GET',
    path: `${path}/Community/{comId}/ServiceBadges`,
    scheme: bySignIn,
    answer: (request) => badges(request),
  },
  {
    method: 'GET',
    path: `${path}/Community/{comId}/ServiceBadges/ByServices`,
    scheme: bySignIn,
    query: { ServiceIds: 'list' },
    // A requested tool that the community doesn't have is left out and not reported as 0.
    answer: (request) => badges(request, (id) => idsIn(request.value('ServiceIds')).includes(id)),
  },
  { method: 'PUT', path: `${path}/Community/{comId}/Service/{serviceId}/Hope`, scheme: member, answer: wish },
  {
    method: 'GET',
    path: `${path}/Communities/TotalBadge`,
    scheme: device,
    answer: (request) => ({
      Communities: ownCommunities(request).map((community) => ({
        Id: community.id,
        ...totalOf(unreadOf(community)),
      })),
    }),
  },
  {
    method: 'GET',
    path: `${path}/Communities/Service/{serviceId}/Badge`,
    scheme: device,
    answer: (request) => ({
      Communities: ownCommunities(request).flatMap(({ id, tools }) => {
        // Communities without the tool are dropped by the empty list, while a count of 0 stays in
        // the answer.
        const count = tools[request.number('serviceId')]
        return count === undefined ? [] : [{ Id: id, ...totalOf(count) }]
      }),
    }),
  },
  {
    method: 'GET',
    path: `${path}/Service/OpenStatus`,
    scheme: bySignIn,
    query: { ServiceIds: 'list' },
    // Unlike the badges, this names every community of the device for each requested id, with
    // IsCheck false where the tool isn't open.
    answer: (request) => ({
      ServiceOpenStatus: idsIn(request.value('ServiceIds')).map((ServiceId) => ({
        ServiceId,
        CommunityServices: openIn(request, ServiceId).map(({ comId, isCheck }) => ({ ComId: comId, IsCheck: isCheck })),
      })),
    }),
  },
  {
    method: 'GET',
    path: '/v3.4/Community/Service/{service}',
    scheme: bySignIn,
    answer(request) {
      // The path carries the tool's service number, which is translated to its id first. An
      // unknown number leaves the id undefined, and then isCheck is false everywhere.
      const tool = tools.find(({ service }) => service === request.number('service'))
      return { CommunityServices: openIn(request, tool?.id) }
    },
  },
  {
    method: 'GET',
    path: '/Features/GetCommunityOpenFeatures',
    scheme: device,
    answer: (request) => [{ feature: 'Feedback', detail: openIn(request, 33) }],
  },
  {
    method: 'GET',
    path: '/Community/Service/Community/Badge',
    scheme: device,
    query: { code: 'text', CommunityServiceTypeName: 'text' },
    answer(request) {
      // Searches the list of tools by key. Inside the map below, tools means the community's
      // counts instead, and an unknown key gives 0 for each community.
      const tool = tools.find(({ key }) => key === request.text('CommunityServiceTypeName'))
      return {
        Badges: ownCommunities(request).map(({ id, tools }) => ({ ComId: id, Count: (tool && tools[tool.id]) ?? 0 })),
      }
    },
  },
  {
    method: 'POST',
    path: '/App/getMessageCount',
    form: true,
    bare: true,
    body: { code: 'text' },
    answer: unreadByCode(33),
  },
  {
    method: 'POST',
    path: '/App/getPostalCount',
    form: true,
    bare: true,
    body: { code: 'text' },
    answer: unreadByCode(49),
  },
  { method: 'POST', path: '/v4/InformationPatch/CommunityTools', scheme: bySignIn, answer: homeBadges },
]
