/*
 * Keeps the visitor registrations of a world, from booking through editing and passes to arrival
 * or cancellation. All visits sit in one array per world and are changed in place, and a visit's
 * id is its position there, so the array may only grow at the end. The app's changes to an
 * existing visit go through `waitingVisit`, which checks access and that the visit is still open;
 * the office actions look up the latest waiting visit of a household instead. `rowOf` turns the
 * stored times and codes into the shape that the app reads.
 */
import { randomInt, randomUUID } from 'node:crypto'
import { defineData, type Action, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { householdInput } from '../../inputs.ts'
import { inDays, onDay, zonedText } from '../../world/time.ts'
import { notifyHousehold, ownHouseholds, findHousehold } from './office.ts'

/**
 * Visits and requests refer to these by position, so a new cause belongs at the end.
 */
const causes = ['一般訪客', '廠商維修', '外送', '看屋', '居家服務']
const halfHour = 1_800_000
const officeClerk = '周管理員'

interface Visit {
  household: number
  /** A member who still sees the visit after moving out of its household. */
  formerResident?: string
  GuestName: string
  /** Position in `causes`, from 1. */
  cause: number
  /**
   * In milliseconds, like `arrived` and `cancelled`.
   */
  expected: number
  CellPhone?: string
  LicensePlateNumber?: string
  Remark?: string
  qrCode?: string
  verificationCode?: string
  arrived?: number
  cancelled?: number
  /**
   * Set only when the office cancels. Without it, a cancelled visit was called off from the app.
   */
  cancelledBy?: string
}

/**
 * The keys are what `setVisitorPass` compares with; 'none' matches neither pass and so turns both
 * off.
 */
const passes = { both: 'QR Code 與驗證碼', qrCode: '只有 QR Code', verificationCode: '只有驗證碼', none: '都沒有' }
/**
 * Read when a pass is created. Codes that a visit already has stay with it after a change.
 */
const settingsIn = defineData(() => ({ qrCode: true, verificationCode: true }))

const newQrCode = () => `VISIT-${randomUUID()}`
const afternoon = (days: number) => onDay(days, '14:00')

/** Oldest first. A visit's id is its position, from 1. */
// prettier-ignore
const visitsIn = defineData((): Visit[] => [
  { household: 801, GuestName: '安居房屋 吳先生', cause: 4, expected: afternoon(-21), cancelled: afternoon(-22), cancelledBy: officeClerk },
  { household: 1203, GuestName: '黃雅雯', cause: 1, expected: afternoon(-12), CellPhone: '0928111222', cancelled: afternoon(-13) },
  { household: 1203, GuestName: '順風冷氣', cause: 2, expected: afternoon(-5), LicensePlateNumber: 'BKM-2086', Remark: '保養室外機', qrCode: newQrCode(), arrived: afternoon(-5) + 480_000 },
  { household: 801, GuestName: '居服員 蔡小姐', cause: 5, expected: afternoon(-1), qrCode: newQrCode(), verificationCode: '305718' },
  { household: 1203, GuestName: '林媽媽', cause: 1, expected: afternoon(1), CellPhone: '0933555666', LicensePlateNumber: 'APX-5173', Remark: '需要訪客車位', qrCode: newQrCode(), verificationCode: '842960' },
])

/**
 * Arrival and cancellation are both final: nothing here clears either time.
 */
const isWaiting = ({ arrived, cancelled }: Visit) => !arrived && !cancelled

/**
 * The first test matters for ordinary visits: without it, a missing `formerResident` would equal a
 * missing `device.member`.
 */
const wasHost = ({ device }: Request, { formerResident }: Visit) => !!formerResident && formerResident === device.member

function rowOf(visit: Visit, id: number) {
  const { expected, arrived, cancelled, cancelledBy, qrCode, verificationCode } = visit
  // The QR code's period isn't stored but derived from the expected time: a visit at 14:00 has a
  // code that holds from 13:30 to 14:30. `AdminInfo` is null when the household cancelled by
  // itself.
  return {
    Id: id,
    TabletId: visit.household,
    CauseTypeName: causes[visit.cause - 1],
    GuestName: visit.GuestName,
    CellPhone: visit.CellPhone ?? '',
    LicensePlateNumber: visit.LicensePlateNumber ?? '',
    Remark: visit.Remark ?? '',
    BookGuest: { EstimatedTimeOfArrival: zonedText(expected) },
    ArrivedInfo: arrived ? { CreateAt: zonedText(arrived) } : null,
    CancelInfo: cancelled
      ? { CreateAt: zonedText(cancelled), AdminInfo: cancelledBy ? { UserName: cancelledBy } : null }
      : null,
    QRcode: qrCode
      ? { Code: qrCode, StartAt: zonedText(expected - halfHour), DueAt: zonedText(expected + halfHour) }
      : null,
    GuestVerificationCode: verificationCode ? { VerificationCode: verificationCode } : null,
  }
}

function list(request: Request) {
  const community = request.text('communityId')
  const own = ownHouseholds(request, community)
  // A former resident's visit is tied to a household that the device may no longer have, so its
  // community is looked up from the household itself.
  const isListed = (visit: Visit) =>
    own.includes(visit.household) ||
    (wasHost(request, visit) && findHousehold(request.world, visit.household).community.id === community)
  // Ids are taken from the index in the full list, before anything is dropped or turned round.
  // Otherwise they wouldn't lead `waitingVisit` back to the same visit. `reverse` works on the new
  // array and puts the latest booking first.
  return visitsIn(request.world)
    .flatMap((visit, index) => (isListed(visit) ? rowOf(visit, index + 1) : []))
    .reverse()
}

/**
 * Shared by booking and editing. The result uses the field names of `Visit`, so that callers can
 * spread or assign it straight into one.
 */
function readVisitor({ text }: Request, cause: number) {
  const expected = Date.parse(text('EstimatedTimeOfArrival'))
  // Written as a negated range because an unreadable time parses to NaN, which fails both
  // comparisons and is thus refused. The lower bound leaves half an hour of grace: at 10:00, 09:40
  // is still accepted and 09:20 is not.
  if (!(expected > Date.now() - halfHour && expected < inDays(2))) throw new Refusal(400000, '抵達時間須在 48 小時內')
  // With five causes, 0 and 6 both find nothing and are refused.
  if (!causes[cause - 1]) throw new Refusal(400000, '沒有這個事由')
  return {
    GuestName: text('GuestName'),
    CellPhone: text('CellPhone'),
    LicensePlateNumber: text('LicensePlateNumber'),
    Remark: text('Remark'),
    cause,
    expected,
  }
}

function book(request: Request) {
  const { world, text, number } = request
  const household = number('tabletId')
  if (!ownHouseholds(request, text('comId')).includes(household)) throw new Refusal(403000, '此裝置沒有開通這個戶別')
  // The upper bound is exclusive, so the code lies between 100000 and 999999 and has six digits
  // without padding.
  const verificationCode = settingsIn(world).verificationCode ? String(randomInt(100_000, 1_000_000)) : undefined
  // `push` returns the new length, which is the id of the visit just added: after the five seeded
  // ones, the first booking gets 6. `readVisitor` runs before the push, so a refused booking
  // leaves nothing behind. The QR code isn't made here but on request by `issueQrCode`.
  const GuestId = visitsIn(world).push({ household, verificationCode, ...readVisitor(request, number('Cause')) })
  return { GuestId, VerificationCode: verificationCode ?? null }
}

/**
 * Finds the visit that a request may still change, or refuses. An unknown id and a visit of
 * someone else's household get the same answer; a visit that is over gets another.
 */
function waitingVisit(request: Request) {
  const { world, device, number } = request
  const visit = visitsIn(world)[number('bookedId') - 1]
  if (!visit || !(device.households.includes(visit.household) || wasHost(request, visit)))
    throw new Refusal(404000, '找不到這筆登記')
  if (!isWaiting(visit)) throw new Refusal(400000, '訪客已抵達或登記已取消')
  return visit
}

/** A QR code only holds for the time that it was issued for. */
function edit(request: Request) {
  const visit = waitingVisit(request)
  const changes = readVisitor(request, request.number('CauseTypeId'))
  // Has to come before the assignment, which overwrites the old time. Whole minutes are compared,
  // so 14:00:30 against 14:00:00 keeps the code, while 14:01 drops it. The verification code stays
  // in either case.
  if (Math.floor(changes.expected / 60_000) !== Math.floor(visit.expected / 60_000)) visit.qrCode = undefined
  Object.assign(visit, changes)
}

function issueQrCode(request: Request) {
  if (!settingsIn(request.world).qrCode) throw new Refusal(403000, '社區沒有啟用訪客 QR Code')
  // Asking again returns the code already issued. A new one is made only for a visit without one,
  // such as after an edit moved its time.
  return (waitingVisit(request).qrCode ??= newQrCode())
}

/**
 * `change` is a function so that its `Date.now()` is read when the action runs, not when this
 * module loads.
 */
const officeAction = (title: string, news: string, change: () => Partial<Visit>): Action => ({
  title,
  inputs: { household: householdInput },
  run({ world, pushes, number }) {
    const { household, community } = findHousehold(world, number('household'))
    // The latest booked, which needn't be the next one expected.
    const visit = visitsIn(world).findLast((visit) => visit.household === household.id && isWaiting(visit))
    if (!visit) throw new Refusal(404000, '這一戶沒有等待中的訪客')
    Object.assign(visit, change())
    const message = `${visit.GuestName}${news}`
    notifyHousehold({ world, pushes }, household.id, {
      message,
      FeatureName: 'Guest',
      Details: { CommunityId: community.id },
    })
    return message
  },
})

const scheme = 'CommunityUser'
const query = { communityId: 'text' } as const
const visitor = {
  GuestName: 'text',
  CellPhone: 'text?',
  LicensePlateNumber: 'text?',
  EstimatedTimeOfArrival: 'text',
  Remark: 'text?',
} as const
/**
 * Worked out once, when the module loads.
 */
const success = `/visitor/visitorSuccess/18030501/${zonedText(afternoon(1))}`

export default {
  title: '訪客登記',
  routes: {
    core: [
      { method: 'GET', path: '/v3.3/Guest/{communityId}', scheme, query, answer: list },
      {
        method: 'GET',
        path: '/v3.3/Guest/Features/QRcodeEnable/{communityId}',
        scheme,
        query,
        answer: ({ world }) => settingsIn(world).qrCode,
      },
      {
        method: 'GET',
        path: '/v3.3/Guest/CauseTypeView/{communityId}',
        scheme,
        query,
        answer: () => causes.map((Name, index) => ({ Id: index + 1, Name })),
      },
      {
        method: 'POST',
        path: '/v4.16/Guest/BookGuest/{comId}/{tabletId}',
        scheme,
        body: { comId: 'text', tabletId: 'id', Cause: 'id', ...visitor },
        answer: book,
      },
      {
        method: 'PUT',
        path: '/v3.39/Guest/{bookedId}/EditBooked',
        scheme,
        body: { CauseTypeId: 'id', ...visitor },
        answer: edit,
      },
      {
        method: 'POST',
        path: '/v3.39/Guest/{bookedId}/CancelBooked',
        scheme,
        // `void` drops the assigned time, so the answer carries no value. A second cancellation is
        // refused by `waitingVisit`.
        answer: (request) => void (waitingVisit(request).cancelled = Date.now()),
      },
      {
        method: 'POST',
        path: '/v3.20/Guest/QRcode/{bookedId}',
        scheme,
        body: { id: 'id', EstimatedTimeOfArrival: 'text' },
        answer: issueQrCode,
      },
    ],
  },
  actions: {
    setVisitorPass: {
      title: '訪客通行證的內容',
      inputs: {
        pass: { label: '內容', options: () => Object.entries(passes).map(([value, label]) => ({ value, label })) },
      },
      run({ world, text }) {
        // Choosing 'verificationCode' gives `qrCode` false and `verificationCode` true; 'both'
        // makes the two true.
        const has = (part: string) => text('pass') === 'both' || text('pass') === part
        Object.assign(settingsIn(world), { qrCode: has('qrCode'), verificationCode: has('verificationCode') })
        return '重新開啟訪客登記就會生效。'
      },
    },
    addFormerHouseholdVisit: {
      title: '林怡君在已搬離的戶別還有一筆訪客登記',
      run({ world }) {
        // Added directly, without the checks of `book`, which would refuse a household that the
        // device doesn't have. Each run adds another visit.
        visitsIn(world).push({
          household: 502,
          formerResident: 'yijun',
          GuestName: '大安搬家',
          cause: 2,
          expected: afternoon(1),
        })
        return '請以林怡君開啟晴川苑的訪客紀錄。'
      },
    },
    admitVisitor: officeAction('最新登記的訪客抵達', '已抵達社區。', () => ({ arrived: Date.now() })),
    cancelVisitor: officeAction('管理室取消最新的訪客登記', '的登記已由管理室取消。', () => ({
      cancelled: Date.now(),
      cancelledBy: officeClerk,
    })),
  },
  samples: [
    { title: '訪客登記', address: '/visitor/visitorRegistration/18030501', as: 'yijun' },
    { title: '訪客登記，只有一戶', address: '/visitor/visitorRegistration/18030501', as: 'zhihao' },
    { title: '訪客通行證', address: `${success}?qrcode=5&verificationCode=842960`, as: 'yijun' },
    { title: '訪客登記成功，沒有通行證', address: success, as: 'yijun' },
    { title: '訪客紀錄', address: '/visitor/visitorRecord/18030501', as: 'yijun' },
    { title: '訪客紀錄，沒有資料', address: '/visitor/visitorRecord/18030501', as: 'shufen' },
    { title: '訪客登記尚未啟用', address: '/visitor/visitorNoService', as: 'yijun' },
  ],
} satisfies Area
