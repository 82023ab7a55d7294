/*
 * Shows one community's rules grouped by type and tracks which households still have to read them.
 * The unread state lives in each rule's unreadFor list: the badge counter and list read it, detail
 * and ReadAll remove households from it, and the revision action fills it again. Rules are made
 * from the seeds, and the PDF files from the same seeds, so the names in both match.
 */
import { defineData, type Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { pdf } from '../../../files.ts'
import { badgeCountersIn } from '../../../world/badges.ts'
import { inDays } from '../../../world/time.ts'
import { dateText } from '../../../world/world.ts'
import { notifyHousehold, ownHouseholds } from '../office.ts'
import { householdsIn, isUnread, markRead } from './readers.ts'

const qingchuan = '18030501'
/**
 * The position is the type number in the seeds, but the app receives it plus one: '社區規約' is 0 here
 * and TypeId 1 in the list.
 */
const typeNames = ['社區規約', '公設使用辦法', '停車與裝修', '會議紀錄']

// prettier-ignore
const seeds = [
  { type: 0, title: '晴川苑住戶規約', daysAgo: 30, files: ['住戶規約', '規約修訂對照表'], line: '住戶應共同維護公共區域的安寧與整潔。', unreadFor: [1203, 801] },
  { type: 0, title: '管理費收繳辦法', files: ['管理費收繳辦法'], line: '管理費按月計收，於每月月底前繳納。' },
  { type: 1, title: '健身房使用辦法', daysAgo: 6, files: ['健身房使用辦法'], line: '開放時間為 6 點至 22 點，器材用畢請歸位。', unreadFor: [1203, 801] },
  { type: 1, title: '交誼廳借用辦法', files: ['交誼廳借用辦法'], line: '請於三天前預約，使用後恢復原狀。' },
  { type: 2, title: '停車場管理辦法', daysAgo: 140, files: ['停車場管理辦法'], line: '場內限速 10 公里，請開大燈。' },
  { type: 2, title: '裝修施工管理辦法（舊版）', files: [], line: '', isDeleted: true },
]

/**
 * Each rule is a new object, so later changes don't reach the seeds. Ids run from 5201 in seed
 * order; the samples and the revision action depend on 5201, 5202 and 5206, so new seeds belong at
 * the end. Without daysAgo, updatedAt stays undefined, which datesOf turns into null.
 */
const rulesIn = defineData(() =>
  seeds.map((seed, index) => ({
    ...seed,
    id: 5201 + index,
    updatedAt: seed.daysAgo && inDays(-seed.daysAgo),
    unreadFor: seed.unreadFor ?? [],
  })),
)
type Rule = ReturnType<typeof rulesIn>[number]

const pathOf = (name: string) => `/rules/${name}.pdf`
const datesOf = ({ updatedAt }: Rule) => ({
  CreateTime: dateText(inDays(-700)),
  LastUpdateTime: updatedAt ? dateText(updatedAt) : null,
})

function list(request: Request) {
  const households = ownHouseholds(request)
  // The rules belong to this single community; another one gets an empty list, without even the
  // type names.
  if (request.text('ComId') !== qingchuan) return { Statutelists: [] }
  return {
    Statutelists: typeNames.map((TypeName, type) => {
      // Filters by type alone, so the deleted rule 5206 is listed too, and opening it leads to the
      // refusal in detail.
      const Statutes = rulesIn(request.world)
        .filter((rule) => rule.type === type)
        .map((rule) => ({
          StatuteId: rule.id,
          Title: rule.title,
          IsRead: !isUnread(rule, households),
          ...datesOf(rule),
        }))
      // The length check is needed because every() is true for an empty array. '會議紀錄' has no rules
      // and would otherwise be reported as read.
      return {
        TypeId: type + 1,
        TypeName,
        IsRead: Statutes.length > 0 && Statutes.every(({ IsRead }) => IsRead),
        Statutes,
      }
    }),
  }
}

/**
 * Opening a rule is what marks it as read. The refusal comes first, so a deleted or unknown rule
 * changes nothing.
 */
function detail({ world, device, text, fileUrl }: Request) {
  const rule = rulesIn(world).find(({ id }) => String(id) === text('StatuteId'))
  if (!rule || rule.isDeleted) throw new Refusal(404004, '此則規約辦法已被刪除')
  // Clears the rule for each household of the device, not just for one.
  markRead([rule], device.households)
  return {
    Title: rule.title,
    TypeName: typeNames[rule.type],
    ...datesOf(rule),
    Attached: rule.files.map((name) => ({ url: fileUrl(pathOf(name)), fileName: `${name}.pdf` })),
  }
}

const scheme = 'CommunityUser'

export default {
  title: '規約辦法',
  files: Object.fromEntries(
    seeds.flatMap(({ files, line }) => files.map((name) => [pathOf(name), pdf(name, [`第一條 ${line}`])])),
  ),
  seed(world) {
    // The count is taken from the rules when the function is called, so marking rules as read
    // needs no separate update of the badge.
    badgeCountersIn(world).set(52, (households) => rulesIn(world).filter((rule) => isUnread(rule, households)).length)
  },
  routes: {
    core: [
      { method: 'GET', path: '/Statute/GetList', scheme, query: { ComId: 'text' }, answer: list },
      { method: 'GET', path: '/Statute/GetInfo', scheme, query: { StatuteId: 'id' }, answer: detail },
      {
        method: 'PUT',
        path: '/Statute/ReadAll',
        scheme,
        body: { ComId: 'text' },
        answer: (request) => markRead(rulesIn(request.world), ownHouseholds(request)),
      },
    ],
  },
  actions: {
    reviseRule: {
      title: '晴川苑修訂管理費收繳辦法',
      run({ world, pushes }) {
        // A revision makes the rule unread again for the whole community, including households
        // that had read the former text.
        const unreadFor = householdsIn(world, qingchuan)
        // Index 1 is the rule with id 5202, the same id as in the push below; reordering the seeds
        // would break that match. The empty object satisfies the type check for a missing element.
        Object.assign(rulesIn(world)[1] ?? {}, { updatedAt: Date.now(), unreadFor })
        const push = { message: '管理費收繳辦法已修訂', FeatureName: 'rulesDetail', StatuteId: 5202 }
        // The push goes to household 1203 alone, though the rule is now unread for its neighbours
        // as well.
        notifyHousehold({ world, pushes }, 1203, push)
        return '已經通知 B 棟 12 樓之 3。'
      },
    },
  },
  samples: [
    { title: '規約辦法', address: `/rules/rulesList/${qingchuan}`, as: 'yijun' },
    { title: '規約辦法，沒有資料', address: '/rules/rulesList/21090302', as: 'yijun' },
    { title: '規約內容', address: '/rules/rulesDetail/5201', as: 'yijun' },
    { title: '已刪除的規約', address: '/rules/rulesDetail/5206', as: 'yijun', showsErrors: true, leavesPage: true },
  ],
} satisfies Area
