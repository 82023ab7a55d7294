/*
 * Answers the app's questions about community points and lets the sandbox hand some out. Balances,
 * the history and the list of kinds are all worked out from the world's `householdPoints` entries
 * at the time of the request, so a newly booked entry shows up in the next answer. `kindsIn`
 * decides which kinds a community shows, both for the balances and for the list of kinds.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { householdInput, requirePositive } from '../../inputs.ts'
import { householdsOf } from '../../world/devices.ts'
import { bookHouseholdPoints, householdBalance, pointKinds, type PointKind } from '../../world/householdPoints.ts'
import { dateText, type World } from '../../world/world.ts'

/** A community has cash points once one of its households has had some. */
function kindsIn({ households, householdPoints }: World, communityId: string): PointKind[] {
  const own = households.filter(({ community }) => community === communityId).map(({ id }) => id)
  // One cash entry is enough, whatever its amount, so cash stays listed after it has been spent.
  // It also appears for the neighbours, with their own balance.
  const hasCash = householdPoints.some(({ household, kind }) => kind === 'cash' && own.includes(household))
  return hasCash ? ['common', 'cash'] : ['common']
}

const balances = ({ world, device }: Request) =>
  householdsOf(world, device).map(({ id, community, note }) => ({
    Com_id: community,
    Tablet_id: id,
    Tablet_note: note,
    PointDetail: kindsIn(world, community).map((kind) => ({
      pt_id: pointKinds[kind].id,
      point_name: pointKinds[kind].name,
      point: householdBalance(world, id, kind),
    })),
  }))

function records({ world, device, text, number }: Request) {
  const own = householdsOf(world, device).find(({ id }) => id === number('TabletID'))
  // One check covers two cases: a household that isn't on this device leaves `own` undefined,
  // which equals no community id, and a household of another community differs. After it, `own` is
  // known to exist.
  if (own?.community !== text('ComID')) throw new Refusal(404001, '此裝置沒有開通這個戶別')
  // `filter` makes a new array, so sorting newest first leaves the order of the world's entries
  // alone.
  const entries = world.householdPoints.filter(({ household }) => household === own.id).sort((a, b) => b.time - a.time)
  // The sign travels apart from the amount: an entry of -50 becomes `TransferPoint` 50 with `Pn`
  // 0, and +300 becomes 300 with `Pn` 1. `CarrierId` and `UserId` are never both filled, since
  // `paidBy` holds one value.
  return {
    TabletPointReceiptRecordForList: entries.map(({ title, time, amount, kind, facility, note, receipt, paidBy }) => ({
      TransferName: title,
      TransferDate: dateText(time),
      TransferPoint: Math.abs(amount),
      Pn: amount > 0 ? 1 : 0,
      PointName: pointKinds[kind].name,
      PtId: String(pointKinds[kind].id),
      PfName: facility ?? null,
      Note: note ?? null,
      ReceiptRecord: receipt ?? null,
      CarrierId: paidBy === 'carrier' ? `C${own.id}` : null,
      UserId: paidBy === 'barcode' ? `U${own.id}` : null,
    })),
  }
}

const scheme = 'CommunityUser'

export default {
  title: '社區點數',
  routes: {
    core: [
      { method: 'GET', path: '/TabletPoint/GetTabletPoint', scheme, answer: balances },
      {
        method: 'GET',
        path: '/v4/TabletPoint/TabletPointRecord',
        scheme,
        query: { ComID: 'text', TabletID: 'number' },
        answer: records,
      },
      {
        method: 'GET',
        path: '/v3/TabletPoint/PointTypeList',
        scheme,
        query: { comId: 'text' },
        answer: ({ world, text }) =>
          kindsIn(world, text('comId')).map((kind) => ({
            pt_id: pointKinds[kind].id,
            pointName: pointKinds[kind].name,
          })),
      },
    ],
  },
  actions: {
    addHouseholdPoints: {
      title: '管理室發放點數',
      inputs: { household: householdInput, points: { label: '點數', initial: '300' } },
      run({ world, number }) {
        const household = number('household')
        // Checked before booking, so that this action can't be used to deduct points.
        const amount = requirePositive(number('points'))
        bookHouseholdPoints(world, { household, kind: 'common', amount, title: '管理室發放' })
        // Read after the booking, so the total includes the new points.
        return `這一戶現在有 ${householdBalance(world, household, 'common')} 點一般點數。`
      },
    },
  },
} satisfies Area
