/*
 * Answers what an app asks before a charge starts: which chargers there are, how free they are and
 * whether this member may use one now. Lists and counts pick chargers by the phone's households
 * and rate them through availabilityOf. To prepare a charge the app keeps calling ready, which
 * passes usableCharger first and then stores a preparation on the charger itself. preparationOf
 * drops that preparation once the asking stops, so even reading a list can change a charger.
 */
import { Refusal, type Request } from '../../endpoint.ts'
import { householdsOf } from '../../world/devices.ts'
import { dateText, type World } from '../../world/world.ts'
import { chargersIn, isPublic, pricingOf, type Charger } from './chargers.ts'
import { findCharger, minute, orderAt, orderOf, paymentStateOf, scheduleAt, scheduleOf, settingsIn } from './charges.ts'

/**
 * refuse accepts only these keys, so a code that is missing here fails to compile there. The
 * sandbox page offers the same entries as refusals to choose from.
 */
export const refusals = {
  400023: '無法連接充電樁',
  400024: '社區的充電服務未啟用',
  400025: '沒有插上充電槍',
  400027: '您已經在充電中',
  400028: '有未繳費的充電紀錄',
  400029: '充電樁正在充電中',
  400030: '驗證已逾期',
  400031: '社區尚未設定電費費率',
  400033: '您已設定排程充電',
  400034: '充電樁已有排程',
  400038: '社區沒有開啟管理費',
  403002: '沒有使用充電樁的權限',
  403003: '沒有使用充電服務的權限',
  404009: '找不到這個充電樁',
}

export const refuse = (code: keyof typeof refusals) => new Refusal(code, refusals[code])

/** Throws the refusal that somebody chose on the sandbox page, if this is where it belongs. */
export function refuseOnPurpose({ world }: Request, isHere: (code: number) => boolean) {
  // Object.entries turns the numeric keys into strings, hence the Number calls. A setting that
  // matches no key, such as 0, falls back to the empty array, and nothing is thrown.
  const [code, text] = Object.entries(refusals).find(([code]) => Number(code) === settingsIn(world).refusal) ?? []
  if (code && text && isHere(Number(code))) throw new Refusal(Number(code), text)
}

export const ownHouseholds = ({ world, device }: Request) => householdsOf(world, device)

/**
 * The first match wins: 3 in maintenance, 2 while charging, 4 while somebody prepares, a guest is
 * there or a schedule waits, and 1 when free. A charger in maintenance gives 3 even with an order.
 */
function availabilityOf(world: World, charger: Charger) {
  if (charger.isInMaintenance) return 3
  if (orderAt(world, charger) || charger.guest === 'charging') return 2
  return preparationOf(charger) || charger.guest || scheduleAt(world, charger) ? 4 : 1
}

function describe({ world, device }: Request, charger: Charger) {
  const isBusy = isPublic(charger) && availabilityOf(world, charger) === 2
  // A phone without a member counts as not subscribed.
  const subscribes = device.member !== undefined && charger.subscribers.includes(device.member)
  return {
    ConnectorSn: charger.sn,
    Name: charger.name,
    ConnectorType: charger.plug,
    AvailableStatus: availabilityOf(world, charger),
    HasSchedule: scheduleAt(world, charger) !== undefined,
    CanSubscribe: isBusy && !subscribes,
    CanUnsubscribe: subscribes,
  }
}

export const nameOf = (world: World, id: string) =>
  world.communities.find((community) => community.id === id)?.name ?? ''

/**
 * Groups come in the order in which their keys first appear, and a group has at least one entry.
 */
function groupBy<Entry>(entries: Entry[], keyOf: (entry: Entry) => string) {
  const groups = new Map<string, Entry[]>()
  for (const entry of entries) groups.set(keyOf(entry), [...(groups.get(keyOf(entry)) ?? []), entry])
  return [...groups]
}

/** Private chargers are those that the phone's households may use. */
function chargersFor(request: Request, type: number) {
  const own = ownHouseholds(request).map(({ id }) => id)
  // Type 1 picks the chargers without an allowed list; any other number picks private ones.
  return chargersIn(request.world).filter(({ allowed }) =>
    type === 1 ? !allowed : allowed?.some((household) => own.includes(household)),
  )
}

export function connectors(request: Request) {
  const { world, text, number } = request
  // An empty ComId or ConnectorSn falls back to the charger's own value, which equals itself and
  // so filters nothing.
  const found = chargersFor(request, number('ChargerType')).filter(
    ({ community, sn }) => community === (text('ComId') || community) && sn === (text('ConnectorSn') || sn),
  )
  return Object.fromEntries(
    groupBy(found, ({ community }) => community).map(([id, chargers]) => {
      // The first charger's pricing stands for the whole community. One community without pricing
      // refuses the entire request, not just its own part.
      const Pricing = chargers[0] && pricingOf(chargers[0])
      if (!Pricing) throw refuse(400031)
      const Connectors = chargers.map((charger) => describe(request, charger))
      return [id, { CommunityName: nameOf(world, id), Connectors, Pricing }]
    }),
  )
}

export function summary(request: Request) {
  const { world } = request
  const count = (chargers: Charger[]) => ({
    Available: chargers.filter((charger) => availabilityOf(world, charger) === 1).length,
    Total: chargers.length,
  })
  const own = new Set(ownHouseholds(request).map(({ community }) => community))
  // Public chargers elsewhere are left out here, while connectors lists them too.
  const found = chargersFor(request, 1).filter(({ community }) => own.has(community))
  return {
    PublicConnectorSummary: groupBy(found, ({ community }) => community).map(([ComId, chargers]) => ({
      ComId,
      ComName: nameOf(world, ComId),
      ...count(chargers),
      Spaces: groupBy(chargers, ({ plug }) => plug).map(([Type, some]) => ({ Type, ...count(some) })),
    })),
    HasPrivateConnectors: chargersFor(request, 2).length > 0,
  }
}

export function connectorInfo({ world, device, text }: Request) {
  const charger = findCharger(world, text('connectorSn'))
  const order = orderAt(world, charger)
  // The member's own order keeps IsAvailableOrPreparing true; a charging guest or another member's
  // order makes it false.
  return {
    IsMaintenance: charger.isInMaintenance ?? false,
    IsAvailableOrPreparing: charger.guest !== 'charging' && (!order || order.member === device.member),
    IsExpired: charger.isExpired ?? false,
    ComId: charger.community,
    ComName: nameOf(world, charger.community),
    ChargerType: isPublic(charger) ? 1 : 2,
    ContractModes: charger.contractModes,
  }
}

// Preparing a charge

/** An app asks every few seconds while it is connected. */
const lostAfter = 20_000
const expiresAfter = 10 * minute

/**
 * Forgets a preparation that nobody has asked about for more than 20 seconds. Read it through here
 * where a stale one would matter, since the field itself is not cleared by a timer.
 */
function preparationOf(charger: Charger) {
  const { preparation, isPluggedIn } = charger
  const isLost = preparation && Date.now() - preparation.askedAt > lostAfter
  // One that has expired with the cable plugged in stays so until somebody pulls the cable out.
  if (isLost && !(preparation.isExpired && isPluggedIn)) charger.preparation = undefined
  return charger.preparation
}

/** The charger, if this member may charge there for this household now. */
export function usableCharger(request: Request, sn: string, household: number) {
  // The order of the checks decides which refusal the app sees when several apply.
  const { world, member } = request
  const charger = findCharger(world, sn)
  const isOwn = ownHouseholds(request).some(({ id, community }) => id === household && community === charger.community)
  if (!isOwn || (charger.allowed && !charger.allowed.includes(household))) throw refuse(403002)
  if (charger.isExpired) throw refuse(400024)
  if (charger.isInMaintenance) throw refuse(400023)
  if (!pricingOf(charger)) throw refuse(400031)
  if (orderOf(world, member.id)) throw refuse(400027)
  const preparation = preparationOf(charger)
  // The member's own order was refused above, so an order found here is somebody else's. Their own
  // preparation passes, which lets ready be called repeatedly.
  if (orderAt(world, charger) || charger.guest || (preparation && preparation.member !== member.id))
    throw refuse(400029)
  const schedule = scheduleAt(world, charger)
  if (schedule && schedule.member !== member.id) throw refuse(400034)
  // A schedule of the member's own on this charger is fine; one on another charger is not.
  if (!schedule && scheduleOf(world, member.id)) throw refuse(400033)
  if (charger.contractModes.some((mode) => paymentStateOf(world, household, mode) === 1)) throw refuse(400028)
  return charger
}

export function ready(request: Request) {
  refuseOnPurpose(request, (code) => ![400038, 403003].includes(code))
  const charger = usableCharger(request, request.text('connectorSn'), request.number('TabletId'))
  const now = Date.now()
  // The first call starts the clock and later calls keep its since. usableCharger has already
  // dropped a lost preparation and refused another member's, so one found here belongs to this
  // member.
  const preparation = (charger.preparation ??= { member: request.member.id, since: now, askedAt: now })
  preparation.askedAt = now
  // Once set, the flag stays. Asked 605 seconds after since, 605,000 is more than 600,000, so the
  // preparation expires however regularly the app has asked.
  preparation.isExpired ||= now - preparation.since > expiresAfter
  if (preparation.isExpired) {
    // Without the cable the next call can begin a new preparation; with it, the refusal repeats.
    if (!charger.isPluggedIn) charger.preparation = undefined
    throw refuse(400030)
  }
  return {
    ConnectorSn: charger.sn,
    IsPreparing: charger.isPluggedIn ?? false,
    Expiration: dateText(preparation.since + expiresAfter),
    Pricing: pricingOf(charger),
  }
}

/**
 * Gives the mode back so that a caller can check and use it in one expression.
 */
export function requireMode(charger: Charger, mode: number) {
  if (!charger.contractModes.includes(mode)) throw new Refusal(400000, '繳費方式不正確')
  return mode
}
