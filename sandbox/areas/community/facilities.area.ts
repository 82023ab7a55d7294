/*
 * Answers the facility screens: listing, free slots, booking, cancelling and history, plus an
 * office action for entry. Everything turns on the reservations kept in the world: slotsOf
 * subtracts them from the quota, reserve appends one, and cancel and enterFacility change its
 * status without removing it. The cost is split by kind of points when booking and stored on the
 * reservation; transfer later charges or refunds exactly that split. Checks come before changes,
 * so a refusal leaves reservations and balances as they were.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { householdInput } from '../../inputs.ts'
import { bookHouseholdPoints, householdBalance, pointKinds, type PointKind } from '../../world/householdPoints.ts'
import { inDays } from '../../world/time.ts'
import { dateText, findPerson, type World } from '../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from './office.ts'
import { facilities, hour, reservationsIn, seniorClub, typeNames } from './facilities.ts'
import type { Facility, Reservation } from './facilities.ts'
import { facilityPhotos, photoPath } from './facilityPictures.ts'

/**
 * Object.keys returns plain strings, hence the cast. Lists of points in the answers follow this
 * order.
 */
const allKinds = Object.keys(pointKinds) as PointKind[]
const minute = 60_000

/** In the senior club these take the place of common points. The builder keeps them, by household. */
const memberPointsIn = defineData((): Partial<Record<number, number>> => ({ 7301: 120 }))

/**
 * Throws instead of returning undefined, so callers can destructure the result directly.
 */
function findFacility(id: number) {
  const facility = facilities.find((facility) => facility.id === id)
  if (!facility) throw new Refusal(404000, '找不到這項公設')
  return facility
}

function facilityRow({ fileUrl }: Request, facility: Facility) {
  const { days, hours, kinds, listedAs, daysAhead, limit } = facility
  // Seven flags for one hour of the day, with the closing hour excluded. For days 0111111 and
  // hours 6 to 21, hour 6 gives 0,1,1,1,1,1,1 and hour 21 gives seven zeros. The time_table below
  // joins 24 such groups, each ended by a semicolon.
  const flagsAt = (at: number) => days.split('').map((flag) => (at >= hours[0] && at < hours[1] ? flag : '0'))
  // Must stay Monday first, since the index picks the flag in `days`.
  const week = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun']
  return {
    pf_id: facility.id,
    pf_name: facility.name,
    pf_type: facility.type,
    pf_type_format: typeNames[facility.type],
    pf_desc: facility.about,
    pf_pic_urls: facility.photos.map((photo) => fileUrl(photoPath(photo))),
    time_table: Array.from({ length: 24 }, (_, at) => `${flagsAt(at).join()};`).join(''),
    ...Object.fromEntries(week.map((day, index) => [`w_${day}`, days[index] === '1' ? hours.join('-') : 'none'])),
    is_reservation: facility.bookedBy !== 'nobody',
    res_rule: Number(facility.bookedBy === 'app'),
    res_allowTime: daysAhead ? dateText(inDays(daysAhead)).slice(0, 10) : '',
    res_attendLimit: facility.capacity,
    maximum_people: facility.quota,
    res_limitTime: facility.unit,
    res_limitDay: limit?.days ?? 0,
    res_limitCount: limit?.count ?? 0,
    res_cancelTime: facility.cancelMinutes,
    return_point: Number(facility.refunds),
    point: facility.price,
    pointList: listedAs
      ? [{ point_name: pointKinds[listedAs].name, open: true }]
      : allKinds.map((kind) => ({ point_name: pointKinds[kind].name, open: kinds.includes(kind) })),
    immed_point: Number(!facility.chargesAtEntry),
    res_pointRule: facility.rule,
  }
}

/** `minutes` count from midnight. */
const timeOn = (day: string, minutes: number) => new Date(`${day}T00:00`).setMinutes(minutes)

/** The day's remaining start times, each with ends up to three slots later. */
function slotsOf(world: World, facility: Facility, day: string) {
  const { id, days, hours, unit, quota, fullAt, noticeHours = 0 } = facility
  // getDay counts from Sunday as 0, while `days` starts on Monday: Sunday becomes (0 + 6) % 7 = 6
  // and Monday 0. A day that can't be parsed gives NaN, which matches no flag, so it also ends
  // here with no slots.
  if (days[(new Date(timeOn(day, 0)).getDay() + 6) % 7] !== '1') return []

  function seatsAt(from: number) {
    // A reservation counts if it overlaps the slot at all, so one of several slots takes seats in
    // each. Merely touching doesn't count: a booking that ends at 15:00 leaves the 15:00 slot
    // alone.
    const taken = reservationsIn(world)
      .filter((other) => other.facility === id && other.status !== 'cancelled')
      .filter(({ start, end }) => start < timeOn(day, from + unit) && end > timeOn(day, from))
    const seats = taken.reduce((left, { people }) => left - people, quota)
    // An hour set in fullAt has no seats whatever is booked. Otherwise the count stops at zero,
    // even if bookings exceed the quota.
    return from / 60 === fullAt ? 0 : Math.max(seats, 0)
  }
  function moment(minutes: number, people: number) {
    // Midnight at the end of the day stays on the same day: 1440 minutes become hour 24 and
    // "24:00".
    const [hour, min] = [Math.floor(minutes / 60), minutes % 60]
    return { timeStr: [hour, min].map((part) => String(part).padStart(2, '0')).join(':'), hour, min, people }
  }

  // A fractional count is cut down, so no slot runs past closing. From 9 to 22 with 120 minutes,
  // 780 / 120 = 6.5 gives six slots, the last from 19:00 to 21:00.
  const starts = Array.from({ length: ((hours[1] - hours[0]) * 60) / unit }, (_, slot) => hours[0] * 60 + slot * unit)
  // Each end carries the fewest seats of all slots up to it, because a longer booking needs room
  // in every one. With 8, 3 and 5 seats in a row, the three ends offer 8, 3 and 3. Near closing
  // time the slice is shorter, so fewer ends are offered.
  return starts
    .filter((from) => timeOn(day, from) > Date.now() + noticeHours * hour)
    .map((from, index, left) => ({
      ...moment(from, seatsAt(from)),
      endTime: left
        .slice(index, index + 3)
        .map((last, count, run) => moment(last + unit, Math.min(...run.slice(0, count + 1).map(seatsAt)))),
    }))
}

/**
 * Other kinds, such as cash, come from the household's usual balance in the senior club too.
 */
const paysMemberPoints = (facility: Facility, kind: PointKind) => facility.community === seniorClub && kind === 'common'

/**
 * Both split and transfer read balances here, so they agree on which account a kind belongs to. A
 * household without member points counts as 0.
 */
const balance = (world: World, facility: Facility, household: number, kind: PointKind) =>
  paysMemberPoints(facility, kind) ? (memberPointsIn(world)[household] ?? 0) : householdBalance(world, household, kind)

/** Common points first. The facility's last kind takes the rest, even if its balance doesn't cover it. */
function split(world: World, facility: Facility, household: number, total: number) {
  const points: Reservation['points'] = {}
  let rest = total
  for (const kind of facility.kinds) {
    // With kinds common and cash, a total of 600 and 200 common points, this takes 200 common and
    // leaves 400 to cash. A shortage therefore lands on the last kind, where transfer refuses it.
    const amount = kind === facility.kinds.at(-1) ? rest : Math.min(rest, balance(world, facility, household, kind))
    // Kinds that pay nothing are left out, so a free facility yields an empty object.
    if (amount) points[kind] = amount
    rest -= amount
  }
  return points
}

function transfer(world: World, { facility: id, household, points }: Reservation, direction: 'charge' | 'refund') {
  const facility = findFacility(id)
  // Negative when charging and positive when refunding, so one addition serves both directions.
  const amountOf = (kind: PointKind) => (points[kind] ?? 0) * (direction === 'charge' ? -1 : 1)
  const kinds = allKinds.filter(amountOf)
  // All kinds are checked before any is booked. Checking inside the loop below could take common
  // points and then refuse for lack of cash.
  if (kinds.some((kind) => balance(world, facility, household, kind) + amountOf(kind) < 0))
    throw new Refusal(400005, '點數不足，請洽管理室加值。')
  // Member points are a bare number, so only the other branch passes on a title and the facility's
  // name.
  for (const kind of kinds) {
    const amount = amountOf(kind)
    const title = direction === 'charge' ? '公設預約' : '取消預約'
    if (paysMemberPoints(facility, kind))
      memberPointsIn(world)[household] = balance(world, facility, household, kind) + amount
    else bookHouseholdPoints(world, { household, kind, amount, title, facility: facility.name })
  }
}

const nameOf = ({ world, device }: Request) => findPerson(world, device.member)?.name ?? '住戶'

/**
 * Looks at this household's bookings of this one facility, leaving out cancelled ones.
 */
function checkHistory(world: World, { id, limit }: Facility, household: number, start: number) {
  const earlier = reservationsIn(world).filter(
    (other) => other.facility === id && other.household === household && other.status !== 'cancelled',
  )
  if (earlier.some(({ hasBorrowed }) => hasBorrowed))
    throw new Refusal(403000, '您還有借用的物品尚未歸還，歸還後才能再預約這項公設。')
  // The distance counts in both directions, and past bookings count too. With 7 days and a count
  // of 1, a booking 6 days before or after blocks this one, while one exactly 7 days away doesn't.
  if (limit && earlier.filter((other) => Math.abs(other.start - start) < limit.days * 24 * hour).length >= limit.count)
    throw new Refusal(400005, `每戶 ${limit.days} 天內只能預約 ${limit.count} 次。`)
}

function reserve(request: Request) {
  const { world, text, number } = request
  const facility = findFacility(number('pf_id'))
  const [household, people, day] = [number('tablet_id'), number('user'), text('day')]
  // Ties the three ids together: the facility must belong to the community sent, and the household
  // must be one the requester has there.
  if (facility.community !== text('com_id') || !ownHouseholds(request, facility.community).includes(household))
    throw new Refusal(403000, '這個戶別不能預約這項公設。')
  if (facility.bookedBy !== 'app') throw new Refusal(403000, '這項公設請洽管理室預約。')
  // The seat check below relies on this: with zero people, a slot that doesn't exist would pass.
  if (people < 1) throw new Refusal(400000, '人數不正確')

  const [from, to] = [number('start_hour') * 60 + number('start_min'), number('due_hour') * 60 + number('due_min')]
  const isAt = (minutes: number) => (time: { hour: number; min: number }) => time.hour * 60 + time.min === minutes
  // Looks the times up in the same slots the client is offered. A closed day, a past start or an
  // end off the grid finds nothing and counts as 0 seats.
  const seats = slotsOf(world, facility, day).find(isAt(from))?.endTime.find(isAt(to))?.people ?? 0
  if (seats < people) throw new Refusal(400005, '這個時段的名額不足，請選擇其他時段。')
  const [start, end] = [timeOn(day, from), timeOn(day, to)]
  checkHistory(world, facility, household, start)

  const { price, rule, unit } = facility
  // Rules 2 and 4 multiply by slots, 3 and 4 by people. At price 10 with 30-minute slots, three
  // people for one hour under rule 4 pay 10 * 2 * 3 = 60; under rule 1 the price stays 10.
  const total = price * (rule === 2 || rule === 4 ? (to - from) / unit : 1) * (rule >= 3 ? people : 1)
  const points = split(world, facility, household, total)
  // The id follows from the count, which stays unique only as long as reservations are never
  // removed from the list.
  const reservation: Reservation = {
    id: reservationsIn(world).length + 1,
    facility: facility.id,
    household,
    start,
    end,
    people,
    points,
    status: 'booked',
    by: nameOf(request),
  }
  // Charging comes before the push, so too few points leave no reservation behind. Where points
  // are charged at entry, the split is only stored here and the balance is checked then.
  if (!facility.chargesAtEntry) transfer(world, reservation, 'charge')
  reservationsIn(world).push(reservation)
}

function cancel(request: Request) {
  const { world, device, number } = request
  const reservation = reservationsIn(world).find(({ id }) => id === number('res_id'))
  // An unknown id and another household's reservation get the same answer.
  if (!reservation || !device.households.includes(reservation.household)) throw new Refusal(404000, '找不到這筆預約')
  const { cancelMinutes, refunds, chargesAtEntry } = findFacility(reservation.facility)
  // A cancelMinutes of 0 rules cancelling out, and a negative one allows it until the start. With
  // 90, a booking for 14:00 can be cancelled until just before 12:30.
  const isInTime = cancelMinutes !== 0 && reservation.start - Date.now() > Math.max(cancelMinutes, 0) * minute
  if (reservation.status !== 'booked' || reservation.isFromOffice || !isInTime)
    throw new Refusal(400000, '這筆預約無法取消')
  // The record stays for the history, but slotsOf and checkHistory skip it from now on, which
  // frees its seats.
  reservation.status = 'cancelled'
  reservation.cancelledBy = nameOf(request)
  // Points charged at entry haven't been taken from a booking that is still waiting, so there is
  // nothing to give back.
  if (refunds && !chargesAtEntry) transfer(world, reservation, 'refund')
}

function historyRow(world: World, reservation: Reservation) {
  const { start, end, points } = reservation
  const facility = findFacility(reservation.facility)
  const kindName = (kind: PointKind) => (paysMemberPoints(facility, kind) ? '會員點數' : pointKinds[kind].name)
  // The weekday string starts on Sunday to match getDay. An end at midnight is shown as 24:00, and
  // res_status is a position in its list: 0 cancelled, 1 booked, 2 entered.
  return {
    res_id: reservation.id,
    tablet_id: reservation.household,
    tablet_note: findHousehold(world, reservation.household).household.note,
    pf_name: facility.name,
    res_start: dateText(start).slice(0, 16),
    week: '日一二三四五六'[new Date(start).getDay()],
    res_due: dateText(end).slice(11, 16).replace('00:00', '24:00'),
    people: reservation.people,
    point: (points.common ?? 0) + (points.cash ?? 0),
    PointList: allKinds.flatMap((kind) => (points[kind] ? { point_name: kindName(kind), point: points[kind] } : [])),
    res_status: ['cancelled', 'booked', 'entered'].indexOf(reservation.status),
    lend: Number(reservation.hasBorrowed ?? false),
    reservation_by: reservation.by,
    cancel_by: reservation.cancelledBy ?? '',
    res_cancelTime: facility.cancelMinutes,
    isDevice: Number(!reservation.isFromOffice),
    return_point: Number(facility.refunds),
  }
}

/** Closest to now first: upcoming bookings by the soonest, past ones by the latest. */
function history(request: Request) {
  const own = ownHouseholds(request, request.text('com_id'))
  // filter returns a new array, so sorting doesn't reorder the stored reservations.
  return reservationsIn(request.world)
    .filter(({ household }) => own.includes(household))
    .sort((a, b) => Math.abs(a.start - Date.now()) - Math.abs(b.start - Date.now()))
    .map((reservation) => historyRow(request.world, reservation))
}

const scheme = 'CommunityUser'
const listed = { as: 'yijun', prepare: 'listedFacilities' }

export default {
  title: '公設預約',
  files: facilityPhotos,
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Facilities/getFacilitiesList',
        scheme,
        query: { com_id: 'text' },
        answer: (request) =>
          facilities
            .filter(({ community }) => community === request.text('com_id'))
            .map((one) => facilityRow(request, one)),
      },
      {
        method: 'GET',
        path: '/Facilities/getReservationInfo',
        scheme,
        query: { pf_id: 'number', targetDate: 'text' },
        // Unlike reserve, this doesn't look at bookedBy, so slots are also computed for facilities
        // the app can't book.
        answer: ({ world, text, number }) => slotsOf(world, findFacility(number('pf_id')), text('targetDate')),
      },
      {
        method: 'POST',
        path: '/Facilities/sendReservation',
        scheme,
        body: {
          com_id: 'text',
          tablet_id: 'id',
          pf_id: 'id',
          day: 'text',
          start_hour: 'number',
          start_min: 'number',
          due_hour: 'number',
          due_min: 'number',
          user: 'number',
        },
        answer: reserve,
      },
      { method: 'GET', path: '/Facilities/getResHistory', scheme, query: { com_id: 'text' }, answer: history },
      { method: 'PUT', path: '/Facilities/setCancelReservation', scheme, query: { res_id: 'number' }, answer: cancel },
      {
        method: 'GET',
        path: '/v4/Construction/{constructionId}/Points',
        scheme: 'CommunityUserToken',
        query: { TabletId: 'number' },
        // Reads the same balances that transfer changes. The construction id in the path plays no
        // part.
        answer: ({ world, number }) => ({ Points: memberPointsIn(world)[number('TabletId')] ?? 0 }),
      },
    ],
  },
  actions: {
    enterFacility: {
      title: '管理室為下一筆預約辦理入場',
      inputs: { household: householdInput },
      run({ world, pushes, number }) {
        // The earliest booking that hasn't ended. One whose time has passed keeps the status
        // booked, so the status alone wouldn't rule it out.
        const [next] = reservationsIn(world)
          .filter(({ household, status }) => household === number('household') && status === 'booked')
          .filter(({ end }) => end > Date.now())
          .sort((a, b) => a.start - b.start)
        if (!next) throw new Refusal(404000, '這一戶沒有待入場的預約')
        const { name, chargesAtEntry } = findFacility(next.facility)
        // Must come before the status change: if the points don't suffice, transfer throws and the
        // booking keeps waiting.
        if (chargesAtEntry) transfer(world, next, 'charge')
        next.status = 'entered'
        notifyHousehold({ world, pushes }, next.household, { message: `您已進入${name}。`, FeatureName: 'Res' })
        return `${name}已入場${chargesAtEntry ? '，並扣除點數' : ''}。`
      },
    },
    returnBorrowedItems: {
      title: '歸還向桌遊室借用的物品',
      run({ world }) {
        // Clears the mark for all households, which lifts the block in checkHistory.
        for (const reservation of reservationsIn(world)) reservation.hasBorrowed = false
        return 'B 棟 12 樓之 3 可以再預約桌遊室了。'
      },
    },
  },
  codes: () => [{ code: 'VELMOOR1', about: '開通後，可以在 Velmoor 用會員點數預約公設' }],
  samples: [
    { title: '公設列表', address: '/facility/facilityList/18030501', as: 'yijun' },
    { title: '公設列表，沒有公設', address: '/facility/facilityList/21021003', as: 'zhiming' },
    { title: '公設詳情', address: '/facility/facilityDetail/2', ...listed },
    { title: '公設詳情，免費且沒有照片', address: '/facility/facilityDetail/4', ...listed },
    { title: '公設詳情，只列一種點數', address: '/facility/facilityDetail/12', ...listed },
    { title: '公設詳情，請洽管理室', address: '/facility/facilityDetail/7', ...listed },
    {
      title: '預約明天的 KTV',
      address: '/facility/facilityReservation/18030501/2',
      as: 'yijun',
      prepare: 'pickedKaraokeDate',
    },
    {
      title: '預約烤肉區，一般點數不足',
      address: '/facility/facilityReservation/18030501/14',
      as: 'yijun',
      prepare: 'pickedBarbecueDate',
    },
    {
      title: '預約烤肉區，今天沒有時段',
      address: '/facility/facilityReservation/18030501/14',
      as: 'yijun',
      prepare: 'pickedBarbecueToday',
    },
    { title: '預約明細', address: '/facility/facilityRecord/18030501', as: 'yijun' },
    { title: '預約明細，沒有資料', address: '/facility/facilityRecord/21090302', as: 'yijun' },
  ],
} satisfies Area
