/*
 * Opens households on phones, lists them and removes them again. A household reaches a phone by a
 * serial, by another phone scanning its token, or by restoring what the member lives in; these
 * ways all end in addHouseholds. Ids that a client sends are matched against the phone's own
 * households or the member's residences before they are used. Removal takes two steps: askToRemove
 * pushes a token to the phone, and remove acts on that token alone.
 */
import { randomInt } from 'node:crypto'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { isRecord } from '../../fields.ts'
import { addHouseholds, householdsOf, removeHouseholds } from '../../world/devices.ts'
import { receivesTokenPushes } from '../../world/pushTrouble.ts'
import { householdRows, profileDevices } from '../../world/views.ts'
import { findDevice, type World } from '../../world/world.ts'

/**
 * An unknown household leaves `household` undefined, so no community is found for it either, and
 * both cases end in the same refusal.
 */
function describe({ communities, households }: World, id: number) {
  const household = households.find((household) => household.id === id)
  const community = communities.find(({ id }) => id === household?.community)
  if (!household || !community) throw new Refusal(404001, '沒有這個戶別')
  return { ComId: community.id, Community: community.name, TabletId: household.id, TabletNote: household.note }
}

/** The household of a request, which must be one of the phone's own. */
function ownHousehold({ world, device }: Request, id: number) {
  const household = householdsOf(world, device).find((household) => household.id === id)
  if (!household) throw new Refusal(404001, '此裝置沒有開通這個戶別')
  return household
}

function findSerial({ world, text }: Request) {
  const serial = world.serials.find((serial) => serial.text === text('Sn'))
  if (!serial) throw new Refusal(400017, '序號錯誤')
  // This also refuses serials that are used up, because openBySerial sets their expiry to 0.
  if (serial.expires < Date.now()) throw new Refusal(400018, '序號已過期')
  return serial
}

/**
 * The checks come before the changes, so a refused attempt doesn't use up the serial. The
 * household is described first because its note is the message of the refusal for a phone that
 * already has it.
 */
function openBySerial(request: Request) {
  const { world, device } = request
  const serial = findSerial(request)
  const household = describe(world, serial.household)
  if (device.households.includes(serial.household)) throw new Refusal(400019, household.TabletNote)
  if (serial.lacksMemberRights) throw new Refusal(400020, '尚未開通會員權限')
  // A serial for one use stays in the list but counts as expired, so a second try gets 400018 and
  // not the 400017 of an unknown one.
  if (!serial.isReusable) serial.expires = 0
  addHouseholds(world, device, [serial.household])
  return household
}

const day = 24 * 3_600_000

function createSerial(request: Request) {
  const household = ownHousehold(request, request.number('TabletId')).id
  // The number lies between 0 and 99,999,999 and is padded to eight digits: 4821 becomes
  // '00004821'. It stays a text because a number would lose the leading zeros.
  const text = String(randomInt(1e8)).padStart(8, '0')
  request.world.serials.push({ text, household, expires: Date.now() + day })
  return { Serial: text }
}

/** The household ids in a list of records that name each one as `tabletId`. */
const idsIn = (list: unknown) =>
  (Array.isArray(list) ? list : []).filter(isRecord).map(({ tabletId }) => Number(tabletId))

/** The code of the other phone is its device token. */
function openOnScanned(request: Request) {
  const { world, tokens, pushes, text, value } = request
  const scanned = findDevice(world, tokens.check('device', text('openCode'))?.device)
  if (!scanned) throw new Refusal(400000, '開通條碼已失效')
  // One household that isn't the requester's own refuses the whole request, before the other phone
  // gets anything.
  const chosen = idsIn(value('tabletInfo')).map((id) => ownHousehold(request, id))
  // This must be worked out before addHouseholds runs; afterwards the other phone would have all
  // the chosen ones, and no push would go out.
  const known = chosen.filter(({ id }) => scanned.households.includes(id))
  addHouseholds(
    world,
    scanned,
    chosen.map(({ id }) => id),
  )
  // With three chosen and one already there, 1 < 3 sends the push. The answer then names just the
  // one that the other phone had before.
  if (known.length < chosen.length) pushes.send({ message: 'register_device' }, scanned.pushId)
  return { tabletInfo: known.map(({ id, community }) => ({ comId: community, tabletId: id })) }
}

/** What a member had on other phones. */
const restorable = ({ world, device, member }: Request) =>
  world.households.filter(({ id, residents }) => residents.includes(member.id) && !device.households.includes(id))

function restore({ world, device, value }: Request) {
  // A phone without a member owns nothing here, so the request adds nothing. Ids in `val` that
  // aren't the member's are dropped silently, unlike in openOnScanned, which refuses them.
  const own = world.households.filter(({ residents }) => device.member && residents.includes(device.member))
  const wanted = idsIn(value('val'))
  addHouseholds(
    world,
    device,
    own.map(({ id }) => id).filter((id) => wanted.includes(id)),
  )
}

/**
 * Marks the push message and names the purpose of its token, so askToRemove and remove must share
 * it.
 */
const removal = '[security]'

function askToRemove(request: Request) {
  const { world, codes, device, pushes, number } = request
  const { id } = ownHousehold(request, number('tabletId'))
  // The token carries the device code and the household id, parted by a space, as in 'CODE 12'.
  // The remove method splits at spaces, so a device code must not contain one. The answer is true
  // even if no push is sent.
  if (receivesTokenPushes(world, device))
    pushes.send({ message: removal + codes.pass(removal, `${device.code} ${id}`) }, device.pushId)
  return true
}

function remove({ world, codes, text }: Request) {
  // A token that can't be redeemed gives an empty list, so `code` is undefined, no device is found
  // and the answer is false. The household comes back as text and has to become a number before it
  // is compared with an id.
  const [code, household] = codes.redeem(removal, text('token'))?.split(' ') ?? []
  const device = findDevice(world, code)
  if (!device) return false
  removeHouseholds(world, device, ({ id }) => id === Number(household))
  return true
}

const scheme = 'CommunityUser'

export const households: Route[] = [
  {
    method: 'GET',
    path: '/Tablet/getUserCommunityTablet',
    scheme,
    answer: ({ world, device }) => householdRows(world, householdsOf(world, device)),
  },
  {
    method: 'POST',
    path: '/App/getUserCommunityTabletList',
    form: true,
    bare: true,
    body: { code: 'text' },
    // This route has no scheme, so it finds the phone by the code in the body. An unknown code
    // gives an empty list and not a refusal.
    answer({ world, text }) {
      const device = findDevice(world, text('code'))
      if (!device) return []
      // The newest comes first: clients announce it after an activation.
      const age = ({ id }: { id: number }) => -device.households.indexOf(id)
      // With the phone's ids [5, 9], 5 has the age 0 and 9 has -1, so 9 comes first. This relies
      // on new ids being put at the end of device.households.
      return householdRows(
        world,
        householdsOf(world, device).sort((a, b) => age(a) - age(b)),
      )
    },
  },
  {
    method: 'GET',
    path: '/Valid/serialSnLoginCheckTablet',
    scheme,
    query: { Sn: 'text' },
    answer: (request) => describe(request.world, findSerial(request).household),
  },
  { method: 'POST', path: '/Valid/serialSnLogin', scheme, query: { Sn: 'text' }, answer: openBySerial },
  {
    method: 'POST',
    path: '/Valid/deviceCreateSN',
    scheme,
    body: { ComId: 'text', TabletId: 'number' },
    answer: createSerial,
  },
  {
    method: 'POST',
    path: '/Valid/scanValidMobile',
    scheme,
    body: { openCode: 'text', tabletInfo: 'list' },
    answer: openOnScanned,
  },
  {
    method: 'GET',
    path: '/Valid/GetApiServiceAccountTabletByExternalMap',
    scheme: 'CommunityUserToken',
    // The row's `id` goes out under the name `com_id`, and its other fields pass unchanged.
    answer: (request) =>
      householdRows(request.world, restorable(request)).map(({ id, ...row }) => ({ com_id: id, ...row })),
  },
  { method: 'POST', path: '/Valid/apiLoginTabletReturn', scheme, body: { val: 'list' }, answer: restore },
  {
    method: 'POST',
    path: '/Valid/sendRemoveTabletValid',
    scheme,
    body: { comId: 'text', tabletId: 'number', device: 'text', model: 'text', uuid: 'text' },
    answer: askToRemove,
  },
  { method: 'DELETE', path: '/Valid/removeTabletValid', body: { token: 'text' }, answer: remove },
  {
    method: 'GET',
    path: '/Profile/getProfileDevice',
    scheme,
    query: { com_id: 'text', tablet_id: 'number' },
    answer: ({ world, device, number }) => profileDevices(world, device, number('tablet_id')),
  },
]
