/*
 * Lists the app's everyday tools, with their types, promotions and icons, and keeps each member's
 * shortcuts. `tools` is the single source: `resources` turns it into the rows that the app reads,
 * and the promotions and shortcuts pick from those rows by id. Shortcuts are stored as bare ids
 * per member and looked up again on each request.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { lineIcon } from '../community/lineIcons.ts'

/**
 * The order is kept as sent and differs from the ids. `tools` refers to a type by its id, not by
 * its position.
 */
const types = [
  { id: 1, name: '我的快捷' },
  { id: 2, name: '交通出行' },
  { id: 3, name: '休閒娛樂' },
  { id: 5, name: '社區生活' },
  { id: 4, name: '便利生活' },
  { id: 8, name: '生活繳費' },
]

/**
 * Each key names both the file served for the icon and the `img` of the tools that use it. The
 * type of `tools` accepts only these keys, so a renamed icon shows up as a type error.
 */
const icons = {
  pump: 'M4 20V6a2 2 0 0 1 2-2h6a2 2 0 0 1 2 2v14M3 20h12M4 11h10h1a2 2 0 0 1 2 2v3a1.5 1.5 0 0 0 3 0V9l-3-3',
  pin: 'M12 21c-4-4-7-7-7-11a7 7 0 0 1 14 0c0 4-3 7-7 11zM9.5 10a2.5 2.5 0 1 0 5 0a2.5 2.5 0 1 0-5 0',
  train:
    'M8 3h8a3 3 0 0 1 3 3v9a3 3 0 0 1-3 3H8a3 3 0 0 1-3-3V6a3 3 0 0 1 3-3zM5 11h14M9 14.5h.1M15 14.5h.1M9 18l-2 3M15 18l2 3',
  taxi: 'M4 17v-5l2-5h12l2 5v5zM4 12h16M7 17v2M17 17v2M10 7V4h4v3',
  bike: 'M2 16a3.5 3.5 0 1 0 7 0a3.5 3.5 0 1 0-7 0M15 16a3.5 3.5 0 1 0 7 0a3.5 3.5 0 1 0-7 0M5.5 16L9 9h7l-4 7L8 7H6M18.5 16L15 6h3',
  cloud: 'M7 18a4 4 0 0 1 0-8a5.5 5.5 0 0 1 10.6 1.2A3.4 3.4 0 0 1 17.5 18z',
  coin: 'M3 12a9 9 0 1 0 18 0a9 9 0 1 0-18 0M9 16v-5a3 3 0 0 1 6 0v5zM12 8v8M9 12.5h6',
  book: 'M12 6c-3-2-6-2-9-1v13c3-1 6-1 9 1c3-2 6-2 9-1V5c-3-1-6-1-9 1v13',
  card: 'M5 5h14a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM7 10v5M10 10v5M14 10v5M17 10v5',
  scan: 'M4 8V6a2 2 0 0 1 2-2h2M16 4h2a2 2 0 0 1 2 2v2M20 16v2a2 2 0 0 1-2 2h-2M8 20H6a2 2 0 0 1-2-2v-2M6 12h12',
  trophy: 'M7 4h10v7a5 5 0 0 1-10 0zM7 6H4v2a3 3 0 0 0 3 3M17 6h3v2a3 3 0 0 1-3 3M12 16v4M8 20h8',
  receipt: 'M6 3h12v18l-3-2-3 2-3-2-3 2zM9 8h6M9 12h6',
  drop: 'M12 3c4 5 6 8 6 12a6 6 0 0 1-12 0c0-4 2-7 6-12z',
  bolt: 'M13 3L5 14h6v7l8-11h-6z',
  phone: 'M8 3h8a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H8a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM11 17h2',
  parking: 'M6 4h12a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM10 16V8h3a2.5 2.5 0 0 1 0 5h-3',
}

/**
 * The three kinds of link: a page of the app, a page of the sandbox's hosts, and a payment known
 * just by its location. Only the second gets a host put in front, in `resources`.
 */
const page = (name: string) => ({ link_type: 1, link: `/zoduzavo/${name}` })
const webPage = (path: string) => ({ link_type: 0, link: `/hosts/${path}` })
const payment = (location: string) => ({ link_type: 2, link: location })
const label = (text: string, label_color = '#fff1d6', text_color = '#7a4f00') => ({ text, label_color, text_color })

type Details = { link_type: number; link: string; bd_id?: string } & Partial<ReturnType<typeof label>>

/**
 * The position sets `sort_id`, so moving a row changes the order that the app is given.
 */
const tools: [id: number, type: number, title: string, icon: keyof typeof icons, Details][] = [
  [11, 2, '即時油價', 'pump', { ...page('gasStationPrice'), ...label('熱門') }],
  [12, 2, '附近加油站', 'pin', page('gasStationList')],
  [13, 2, '火車時刻', 'train', page('trainTime')],
  [14, 2, '叫計程車', 'taxi', webPage('taxi/')],
  // A page of a later version of the app
  [15, 2, '公共單車', 'bike', { ...page('publicBikes'), ...label('NEW', '#c23b16', '#ffffff') }],
  [21, 5, '環境資訊', 'cloud', webPage('help/dovrin/weather-station.html')],
  [22, 5, '點數介紹', 'coin', { ...page('adDetail'), bd_id: '26020902' }],
  [23, 5, '住戶教學', 'book', webPage('help/dovrin/faq.html')],
  [31, 4, '行動卡夾', 'card', page('memberCards')],
  [32, 4, '發票對獎', 'scan', { ...page('zoduzavoInvoiceV2'), ...label('開獎') }],
  [33, 4, '開獎號碼', 'trophy', page('zoduzavoInvoiceAward')],
  [34, 4, '發票兌獎', 'receipt', page('zoduzavoInvoice')],
  [41, 8, '水費', 'drop', payment('water')],
  [42, 8, '電費', 'bolt', payment('power')],
  [43, 8, '電信費', 'phone', payment('telecom')],
  [44, 8, '停車費', 'parking', payment('parking')],
  [45, 8, '燃料費', 'pump', payment('fuel')],
]

/**
 * The order of the spreads matters. Empty label fields and `bd_id` come first as defaults, then
 * `details` replaces those it has, and `link` is set last so that the full address wins. The empty
 * strings are passed on purpose, since leaving them out would bring in the default colours.
 */
const resources = ({ header }: Request) =>
  tools.map(([id, type, title, icon, details], index) => ({
    id,
    type,
    title,
    name: types.find((other) => other.id === type)?.name,
    img: `${icon}.png`,
    bd_id: '',
    ...label('', '', ''),
    ...details,
    link: details.link_type === 0 ? `http://${header('host')}${details.link}` : details.link,
    note: '',
    sort_id: index + 1,
    check_date: '2024-01-01 00:00:00',
  }))

/**
 * Keeps the order of `ids` rather than that of `tools`, skips ids that no tool has and repeats
 * duplicates. Both sides are compared as text, because saved ids come from the request
 * unconverted: '11' and 11 find the same tool.
 */
const resourcesOf = (request: Request, ids: unknown[]) =>
  ids.flatMap((id) => resources(request).filter((tool) => String(tool.id) === String(id)))

/** Tool ids by member, newest first. */
const shortcutsIn = defineData(() => new Map<string, unknown[]>([['zhihao', [11, 12, 13, 14, 31, 32, 41, 42, 43, 44]]]))

function saveShortcuts({ world, member, value }: Request) {
  // A request without a list clears the shortcuts.
  const ids = (value('idList') ?? []) as unknown[]
  // Ten are accepted and eleven refused, before anything is stored, so the former list survives a
  // refusal.
  if (ids.length > 10) throw new Refusal(400000, '快捷最多 10 項')
  // Replaces the whole list; the app has to send the ids it wants to keep as well.
  shortcutsIn(world).set(member.id, ids)
}

export default {
  title: '生活便利通',
  routes: {
    core: [
      { method: 'GET', path: '/Resource/GetResourceType', answer: () => types },
      { method: 'GET', path: '/Resource/GetResource', answer: resources },
      {
        method: 'GET',
        path: '/v3.1/Resource/Promote',
        // The first group is empty, which lets the page be tried with a heading that has no tools.
        answer: (request) => [
          { promote_type_name: '期間限定', promotes: [] },
          { promote_type_name: '本週推薦', promotes: resourcesOf(request, [32, 31, 11, 13, 42, 44]) },
        ],
      },
      {
        method: 'GET',
        path: '/Resource/GetResourceKeep',
        scheme: 'CommunityUserToken',
        // A member who never saved anything has no entry and gets an empty list.
        answer: (request) => resourcesOf(request, shortcutsIn(request.world).get(request.member.id) ?? []),
      },
      {
        method: 'POST',
        path: '/Resource/CUResourceKeep',
        scheme: 'CommunityUserToken',
        body: { idList: 'list?' },
        answer: saveShortcuts,
      },
    ],
  },
  files: Object.fromEntries(
    Object.entries(icons).map(([name, path]) => [`/QNP/zoduzavo/icons/${name}.png`, lineIcon(path, '#0a665e')]),
  ),
  samples: [
    { title: '生活便利通', address: '/zoduzavo/zoduzavoList', as: 'yijun' },
    { title: '生活便利通，快捷已滿 10 項', address: '/zoduzavo/zoduzavoList', as: 'zhihao' },
    { title: '生活便利通，訪客', address: '/zoduzavo/zoduzavoList', as: 'visitor' },
  ],
} satisfies Area
