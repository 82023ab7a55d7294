/*
 * Lists, adds and removes the social accounts linked to a phone member, and shows or restarts
 * their transfers. Everything works on the member's socialLinks, from which the list of transfers
 * is also derived. Linking and unlinking first look for an error that was set in advance for the
 * next request, then apply their own rules.
 */
import { defineData } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { createLink, isMoving, restart, transferOf } from '../../world/socialLinks.ts'
import type { World } from '../../world/world.ts'
import { phoneFields } from './signIn.ts'

/**
 * The keys are refusal codes, whose first three digits become the HTTP status: 500005 answers with
 * 500.
 */
export const linkErrors: Record<string, string> = {
  500005: '重要資料轉換失敗',
  401005: '第三方登入驗證失敗',
  403001: '此手機已綁定過相同第三方帳號',
  403003: '此帳號未綁定',
}

/** The error code for the next request to link or unlink. */
export const nextLinkErrorIn = defineData(() => ({ code: '' }))

/**
 * The code is read out and cleared before the throw, so it strikes once: with '500005' set, the
 * next request to link or unlink fails and the one after it goes through.
 */
function throwNextError(world: World) {
  const { code } = nextLinkErrorIn(world)
  nextLinkErrorIn(world).code = ''
  // A code without an entry in linkErrors still refuses, with an empty description.
  if (code) throw new Refusal(Number(code), linkErrors[code] ?? '')
}

function link({ world, member, text }: Request) {
  throwNextError(world)
  // 'FB' gives type 2, and any other word gives type 1.
  const type = text('loginType') === 'FB' ? 2 : 1
  const userId = text('externalParam.userId')
  // A member holds one link of each type, so a member with type 1 can still add type 2.
  if (member.socialLinks.some((other) => other.type === type)) {
    throw new Refusal(403001, '此手機已綁定過相同第三方帳號')
  }
  // Login finds a person by this user id, so it mustn't lead to two people.
  if (world.people.some(({ socialLinks }) => socialLinks.some((other) => other.userId === userId))) {
    throw new Refusal(403002, '該帳號已與其他會員連結')
  }
  member.socialLinks.push(createLink({ type, userId, email: text('originalAccount') }))
}

function unlink({ world, member, text }: Request) {
  throwNextError(world)
  // This is the link's own id, which the list of links gives out as ExternalServiceAccountId, not
  // the user id.
  const found = member.socialLinks.find(({ id }) => id === text('externalServiceAccountId'))
  if (!found) throw new Refusal(403003, '此帳號未綁定')
  // Checked before the list changes, so a link whose data is still moving stays as it was.
  if (isMoving(found)) throw new Refusal(401012, '資料移轉中無法移除')
  member.socialLinks = member.socialLinks.filter((other) => other !== found)
}

const listTransfers = ({ member }: Request) => member.socialLinks.map(transferOf)

const scheme = 'CommunityUserToken'

export const socialLinkRoutes: Route[] = [
  {
    method: 'GET',
    path: '/ServiceAccountSet/GetPhoneServiceAccountExternalMapList',
    scheme,
    answer: ({ member }) =>
      member.socialLinks.map(({ type, id }) => ({ ServiceAccountAType: type, ExternalServiceAccountId: id })),
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/ServiceAccountPhoneBindExternal',
    scheme,
    body: { ...phoneFields, loginType: 'text', 'externalParam.userId': 'text', originalAccount: 'text?' },
    answer: link,
  },
  {
    method: 'POST',
    path: '/ServiceAccountSet/DeleteServiceAccountExternalMap',
    scheme,
    body: { externalServiceAccountId: 'text' },
    answer: unlink,
  },
  { method: 'GET', path: '/ServiceAccountSet/GetServiceAccountTransferList', scheme, answer: listTransfers },
  {
    method: 'POST',
    path: '/ServiceAccountSet/ServiceAccountTransferReStart',
    scheme,
    answer(request) {
      // Restarts the links first, so that the list in the answer already shows the result.
      request.member.socialLinks.forEach(restart)
      return listTransfers(request)
    },
  },
]
