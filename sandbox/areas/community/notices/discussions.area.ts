/*
 * Runs a comment section with floors, one level of replies, reactions and deletion. Reading routes
 * pick comments from the shared list, cut a page and turn each into a record seen from the
 * reader's side. Writing routes change the stored comments directly, so the next read shows the
 * result. Comments are flagged when deleted but stay in the list, and floor numbers and new ids
 * rely on that because both are derived from counts.
 */
import type { Area } from '../../../area.ts'
import { Refusal, type Request, type Route } from '../../../endpoint.ts'
import { keepPush } from '../../../world/messages.ts'
import { picturePath } from '../../../world/servicePictures.ts'
import { dateText, findPerson, type World } from '../../../world/world.ts'
import { commentsIn, discussionIds, type Author, type Comment } from './comments.ts'

const bannedMember = 'guohua'

/**
 * An author given as text is a sample person, whose name, city and privacy setting are looked up
 * in the world; an object brings its own. The city is that of the first household where the person
 * lives.
 */
function userOf({ world, fileUrl }: Request, author: Author) {
  const person = typeof author === 'string' ? findPerson(world, author) : undefined
  const home = world.households.find(({ residents }) => person && residents.includes(person.id))
  const { name, city, isHidden, isEditor, picture }: Exclude<Author, string> =
    typeof author === 'string'
      ? {
          name: person?.name,
          city: world.communities.find(({ id }) => id === home?.community)?.city,
          isHidden: person?.account.sharing.HideMemberInformation === true,
        }
      : author
  return {
    Type: isEditor ? 2 : 1,
    Name: name ?? '',
    ProfileImageUrl: picture ? fileUrl(picturePath(picture)) : (person?.picture ?? ''),
    Community: city ? { City: city } : null,
    ShareSettings: { HideMemberInformation: isHidden ?? false },
  }
}

/**
 * Oldest first, and a new array each time, so callers may reverse it.
 */
const repliesTo = (world: World, id: number) => commentsIn(world).filter(({ parent }) => parent === id)
const floorsOf = (world: World, id: number) =>
  commentsIn(world).filter(({ discussion, parent }) => discussion === id && !parent)

/** `reader` is the id of the member who asks; none for a visitor. */
function recordOf(request: Request, comment: Comment, reader = ''): object {
  // A floor carries its newest reply, made by calling this function again. That ends after one
  // level, because post refuses a reply to a reply.
  const replies = repliesTo(request.world, comment.id)
  const newest = replies.at(-1)
  // Stored counts stand for people outside, and the sample people's reactions are added on top:
  // comment 105 has 1 like, and shows 2 once a member likes it.
  const countOf = (type: number) => Object.values(comment.reactions).filter((chosen) => chosen === type).length
  // A deleted comment keeps its floor, replies and reactions; its text is blanked and the reason
  // is given.
  return {
    Id: comment.id,
    Content: comment.deletedFor ? '' : comment.text,
    CreatedAt: dateText(comment.time),
    FloorTag: comment.floor,
    IsCreator: comment.author === reader,
    ReactType: comment.reactions[reader] ?? null,
    Reacts: comment.counts.map((count, index) => ({ Type: index + 1, Count: count + countOf(index + 1) })),
    Status: { Id: comment.deletedFor ? 2 : 1, Reason: comment.deletedFor ?? null },
    User: userOf(request, comment.author),
    Child: newest
      ? {
          Total: replies.length,
          LastComment: recordOf(request, newest, reader),
          HasNextPage: replies.length > 1,
          NextPageToken: '',
        }
      : null,
  }
}

function discussionOf({ number }: Request) {
  if (!discussionIds.includes(number('discussionId'))) throw new Refusal(404001, '找不到這個留言區')
  return number('discussionId')
}

/**
 * Hands out the stored comment itself, which is why react and remove can change it directly.
 */
function commentOf({ world }: Request, id: number) {
  const comment = commentsIn(world).find((comment) => comment.id === id)
  if (!comment) throw new Refusal(404001, '找不到這則留言')
  return comment
}

/** The comments behind the one with the id `after`. A page token is the id of the page's last comment. */
function pageAfter(request: Request, comments: Comment[], after: string, reader?: string) {
  // An id that isn't found gives -1, and adding 1 starts at the first comment. With replies 214
  // down to 201, after 214 and MaxCount 5 the page is 213 to 209 and the next token 209.
  const rest = comments.slice(comments.findIndex(({ id }) => String(id) === after) + 1)
  const page = rest.slice(0, request.number('MaxCount'))
  const HasNextPage = rest.length > page.length
  return {
    Comments: page.map((comment) => recordOf(request, comment, reader)),
    Pagination: { HasNextPage, NextPageToken: HasNextPage ? String(page.at(-1)?.id) : '' },
  }
}

function thread(request: Request) {
  const floors = floorsOf(request.world, discussionOf(request))
  // Order 1 is newest first; other values keep the oldest first.
  if (request.number('OrderBy') === 1) floors.reverse()
  // The route also accepts visitors, so the member is read only when the login header is present.
  return pageAfter(
    request,
    floors,
    request.text('PageToken'),
    request.header('harvoauth') ? request.member.id : undefined,
  )
}

function olderReplies(request: Request) {
  const replies = repliesTo(request.world, commentOf(request, request.number('commentId')).id).reverse()
  // The first call has no page token and starts behind the reply the phone already shows. Total
  // still counts that one.
  const after = request.text('PageToken') || request.text('LastSubComment.Id')
  return { ...pageAfter(request, replies, after, request.member.id), Total: replies.length }
}

function floor(request: Request) {
  const id = discussionOf(request)
  // Labels are stored in capitals, so 24f-2 finds 24F-2. An unknown label is answered with Exist
  // false, not refused.
  const tag = request.text('floorTag').toUpperCase()
  const found = commentsIn(request.world).find(({ discussion, floor }) => discussion === id && floor === tag)
  return { Exist: !!found, Comment: found ? recordOf(request, found, request.member.id) : null }
}

/**
 * Does no checks of its own; post has made them before it calls.
 */
function addComment(
  world: World,
  about: Pick<Comment, 'discussion' | 'author' | 'text' | 'idempotencyKey'>,
  parent?: Comment,
) {
  const comments = commentsIn(world)
  // With the samples, the next floor is 26F and the next reply under 24F is 24F-15.
  const floor = parent
    ? `${parent.floor}-${repliesTo(world, parent.id).length + 1}`
    : `${floorsOf(world, about.discussion).length + 1}F`
  // The 39 samples make 1039 the first new id, well above theirs.
  const comment: Comment = {
    ...about,
    id: 1000 + comments.length,
    parent: parent?.id,
    floor,
    time: Date.now(),
    counts: [0, 0],
    reactions: {},
  }
  comments.push(comment)
  return comment
}

function post(request: Request) {
  const { world, member, text, number } = request
  if (member.id === bannedMember) throw new Refusal(403004, '已多次違反互動守則')
  // The length counts UTF-16 units, so many emoji take two of the 300.
  if (text('Content').length > 300) throw new Refusal(400000, '留言最多 300 字')
  const parent = number('ParentId') ? commentOf(request, number('ParentId')) : undefined
  // Comment 203 already has the parent 124, so a reply to it is refused and the thread stays two
  // levels deep.
  if (parent?.parent) throw new Refusal(400000, '只能回覆最上層的留言')
  const about = {
    discussion: discussionOf(request),
    author: member.id,
    text: text('Content'),
    idempotencyKey: number('IdempotencyKey'),
  }
  // When the same member sends a key again, the earlier comment is returned and no second one is
  // added. The checks above still apply to the repeat.
  const repeated = commentsIn(world).find(
    ({ author, idempotencyKey }) => author === member.id && idempotencyKey === about.idempotencyKey,
  )
  return { Comment: recordOf(request, repeated ?? addComment(world, about, parent), member.id) }
}

function react(request: Request) {
  const type = request.number('Type')
  if (type !== 1 && type !== 2) throw new Refusal(400000, '沒有這種回應')
  // One reaction per member: choosing unlike after like replaces it.
  commentOf(request, request.number('commentId')).reactions[request.member.id] = type
}

function takeBackReaction(request: Request) {
  // Does nothing when the member hasn't reacted.
  Reflect.deleteProperty(commentOf(request, request.number('commentId')).reactions, request.member.id)
}

function remove(request: Request) {
  const comment = commentOf(request, request.number('commentId'))
  if (comment.author !== request.member.id) throw new Refusal(403000, '只能刪除自己的留言')
  // Marks the comment as deleted by its author instead of removing it, so later labels aren't used
  // twice.
  comment.deletedFor = 1
}

const scheme = 'CommunityUserToken'
const routes: Route[] = [
  {
    method: 'GET',
    path: '/v3.34/Discussion/{discussionId}/Comments',
    scheme: ['CommunityUserTokenOrAnonymous', undefined],
    query: { OrderBy: 'number', MaxCount: 'number', PageToken: 'text?' },
    answer: thread,
  },
  {
    method: 'POST',
    path: '/v3.34/Discussion/{discussionId}/Comment',
    scheme,
    body: { IdempotencyKey: 'number', Content: 'text', ParentId: 'id?' },
    answer: post,
  },
  {
    method: 'GET',
    path: '/v3.34/Discussion/Comment/{commentId}/Comments',
    scheme,
    query: { Id: 'id', 'LastSubComment.Id': 'id', MaxCount: 'number', PageToken: 'text?' },
    answer: olderReplies,
  },
  { method: 'GET', path: '/v3.34/Discussion/{discussionId}/FloorTag/{floorTag}/Comment', scheme, answer: floor },
  {
    method: 'PUT',
    path: '/v3.32/Discussion/Comment/{commentId}/React',
    scheme,
    contentType: 'application/json-patch+json',
    body: { Type: 'number' },
    answer: react,
  },
  { method: 'DELETE', path: '/v3.32/Discussion/Comment/{commentId}/React', scheme, answer: takeBackReaction },
  { method: 'DELETE', path: '/v3.32/Discussion/Comment/{commentId}', scheme, answer: remove },
]

export default {
  title: '留言區',
  routes: { core: routes },
  actions: {
    replyToComment: {
      title: '有人回覆怡君的留言',
      inputs: { message: { label: '回覆', initial: '我也是這樣用，超方便！' } },
      run({ world, pushes, text }) {
        // Takes the first comment by this author, 23F in the samples, so the first reply becomes
        // 23F-1.
        const parent = commentsIn(world).find(({ author }) => author === 'yijun')
        const { floor } = addComment(world, { discussion: 81, author: 'jiahao', text: text('message') }, parent)
        const additionalData = {
          FeatureName: 'Discussion',
          Details: { Type: 'BrickDetail', BrickDetailId: 25062501, FloorTag: floor },
        }
        const push = { title: '有人回覆了您的留言', message: text('message'), additionalData }
        // A person who can't be found counts as muted too.
        const isMuted = !findPerson(world, 'yijun')?.account.sharing.ReplyNotificationEnabled
        for (const { member, pushId, code } of world.devices) {
          if (member !== 'yijun') continue
          // A muted reply is still kept among the messages under the device's code, without a
          // push.
          if (isMuted) keepPush(world.messages, push, code)
          else pushes.send(push, pushId)
        }
        return `已在 ${floor} 回覆。`
      },
    },
  },
  samples: [
    { title: '留言區', address: '/discussion/81', as: 'yijun' },
    { title: '留言區，開啟一則回覆', address: '/discussion/81?floorTag=24F-2', as: 'yijun' },
    { title: '留言區，訪客', address: '/discussion/81', as: 'visitor' },
    { title: '留言區，沒有留言，而且不能留言', address: '/discussion/82', as: bannedMember },
  ],
} satisfies Area
