/*
 * Builds the sandbox's data for opening households on a phone: serials, a community with two
 * households, and actions that play a relative's phone or the management office. `seed` fills the
 * world, and `codes` later reads the serials back from it, so the list follows the world's current
 * state. The actions share `world.devices`, where the last entry counts as the user's phone, and
 * they change bindings through `addHouseholds` and `removeHouseholds`. Activating and cancelling
 * also push a message to each phone concerned.
 */
import type { Area } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import { picture } from '../../files.ts'
import { householdInput } from '../../inputs.ts'
import type { Serial } from '../../world/communities.ts'
import { addHouseholds, registerDevice, removeHouseholds } from '../../world/devices.ts'
import { inDays } from '../../world/time.ts'
import { findDevice, type World } from '../../world/world.ts'

const seniorClub = '23060101'

/**
 * `describe` compares `expires` with the current time, so 0 is long past and Infinity never runs
 * out. Each household number has to match an id in the world for the description to name it.
 */
const serials: Serial[] = [
  { text: 'QINGHE26', household: 901, expires: Infinity },
  { text: 'VELMOOR1', household: 7301, expires: Infinity },
  { text: 'VELMOOR2', household: 7302, expires: Infinity, lacksMemberRights: true },
  { text: 'EXPIRED8', household: 1204, expires: 0 },
  { text: '2468', household: 601, expires: Infinity, isReusable: true },
  { text: '24682468', household: 601, expires: Infinity, isReusable: true },
]

function seed(world: World) {
  // Cloning gives every world its own serial objects, so a change in one world can't reach this
  // module's list. `structuredClone` also keeps Infinity, which a JSON round trip would turn into
  // null.
  world.serials.push(...structuredClone(serials))
  world.communities.push({
    id: seniorClub,
    name: 'Velmoor',
    city: '新北市',
    area: '板橋區',
    road: '縣民大道三段 120 號',
    postalCode: '220',
    cityRegionId: 2,
    areaRegionId: 37,
    tel: '',
    latitude: 25.0181,
    longitude: 121.4729,
    builder: { id: 12, name: '禾森建設', themeVersion: '1' },
    tools: { 46: 0, 49: 0, 33: 0, 51: 0 },
    wishes: {},
  })
  // Serials VELMOOR1 and VELMOOR2 point at these two ids.
  world.households.push(
    { id: 7301, community: seniorClub, note: '樂活館 301 房', residents: [] },
    { id: 7302, community: seniorClub, note: '樂活館 302 房', residents: [] },
  )
  // Patches a record that must already be in the world. If the name isn't found, the patch lands
  // on a throwaway object and seeding carries on without the picture. The path has to equal the
  // key under `files` below.
  Object.assign(world.communities.find(({ name }) => name === '青禾居') ?? {}, { picture: '/communities/qinghe.jpg' })
  Object.assign(world.households.find(({ id }) => id === 1203) ?? {}, {
    carriers: 2,
    otherPhones: [
      { model: 'iPhone15,4', name: '張志豪', registeredAt: inDays(-212.4) },
      { model: 'iPad13,18', name: '', registeredAt: inDays(-96.1) },
    ],
  })
}

/**
 * Follows the serial to its household and that household's community. The optional chaining keeps
 * a missing record from throwing, so one odd serial can't break the whole list.
 */
function describe({ households, communities }: World, serial: Serial) {
  const household = households.find(({ id }) => id === serial.household)
  const name = `${communities.find(({ id }) => id === household?.community)?.name} ${household?.note}`
  // Expiry is tested first and wins over the other flags. EXPIRED8 has `expires` 0, which is below
  // `Date.now()`, so it is described as expired.
  if (serial.expires < Date.now()) return `已失效的開通序號（${name}）`
  if (serial.lacksMemberRights) return `沒有會員權限的開通序號（${name}）`
  return `${serial.isReusable ? '示範序號' : '開通序號'}（${name}）`
}

/**
 * The two dashed strokes form the window columns. `tower(108, 22)` puts them at x 124 and 148,
 * starting at y 36. The rectangle reaches y 152, so its foot lies below the 130 high picture.
 */
const tower = (x: number, top: number) =>
  `<rect x="${x}" y="${top}" width="56" height="130" rx="6" fill="#8a4a26"/>` +
  `<path d="M${x + 16} ${top + 14}V130M${x + 40} ${top + 14}V130" stroke="#fcbb5d" stroke-width="12" stroke-dasharray="11 9"/>`
const tree = (x: number) =>
  `<path d="M${x} 100v30" stroke="#0a746b" stroke-width="4"/><circle cx="${x}" cy="96" r="17" fill="#46b49a"/>`
/**
 * `map` also hands `tree` an index, which is harmless because `tree` takes only x.
 */
const qinghe = `<rect width="343" height="130" fill="#fff1d6"/>${tower(108, 22)}${tower(178, 42)}${[42, 80, 266, 304].map(tree).join('')}`

export default {
  title: '戶別',
  seed,
  files: { '/communities/qinghe.jpg': picture(343, 130, qinghe) },
  codes: (world) => world.serials.map((serial) => ({ code: serial.text, about: describe(world, serial) })),
  samples: [
    { title: '開通條碼', address: '/barcode/', as: 'yijun' },
    { title: '開通條碼（還沒有戶別）', address: '/barcode/', as: 'visitor' },
    { title: '輸入序號開通', address: '/barcode/serialOpenTablet', as: 'visitor' },
    { title: '社區資訊', address: '/communityInfo/communityInfo/18030501', as: 'yijun' },
    { title: '社區資訊（只有一個社區）', address: '/communityInfo/communityInfo/21021003', as: 'zhiming' },
    { title: '開通裝置', address: '/communityInfo/communityDevice/1203', as: 'yijun' },
    { title: '開通裝置（沒有其他裝置）', address: '/communityInfo/communityDevice/601', as: 'zhiming' },
    { title: '點數管理', address: '/communityInfo/communityPoint/1203/total', as: 'yijun' },
    { title: '點數管理（沒有紀錄）', address: '/communityInfo/communityPoint/601/total', as: 'zhiming' },
    { title: '邀請家庭成員', address: '/inviteFamily/inviteFamily', as: 'yijun' },
    {
      title: '戶別開通邀請',
      address: encodeURI('/inviteFamily/acceptInvite/DOVRIN88/晴川苑/B 棟 12 樓之 4'),
      as: 'visitor',
    },
  ],
  actions: {
    showOtherPhone: {
      title: '家人出示手機的 QR Code（貼到掃描器的輸入欄）',
      inputs: { household: { ...householdInput, label: '那支手機已經有的戶別' } },
      run({ world, tokens, number }) {
        // Numbered by the devices present before registration: with three devices the new one is
        // `family-3`.
        const id = `family-${world.devices.length}`
        const phone = registerDevice(world, {
          uuid: id,
          pushId: id,
          platform: 'iOS',
          model: 'iPhone17,3',
          system: '18.5',
        })
        // Relies on `registerDevice` having put the new phone at the end: [A, B, phone] becomes
        // [phone, A, B], and B is still last.
        world.devices = [phone, ...world.devices.slice(0, -1)] // other actions take the last one for the user's phone
        addHouseholds(world, phone, [number('household')])
        return tokens.issue('device', phone.code).text
      },
    },
    activateHousehold: {
      title: '管理室開通戶別',
      inputs: { household: householdInput, device: { label: '裝置代碼（留空就是最新的一支手機）' } },
      run({ world, pushes, text, number }) {
        // `at(-1)` gives undefined when there are no devices, which the next line turns into a
        // refusal.
        const device = text('device') ? findDevice(world, text('device')) : world.devices.at(-1)
        if (!device) throw new Refusal(404000, '找不到這支手機')
        addHouseholds(world, device, [number('household')])
        pushes.send({ message: 'register_device' }, device.pushId)
        return `已經在手機 ${device.code} 上開通。`
      },
    },
    cancelBinding: {
      title: '管理室取消戶別綁定',
      inputs: { household: householdInput },
      run({ world, pushes, number }) {
        const household = world.households.find(({ id }) => id === number('household'))
        if (!household) throw new Refusal(404000, '找不到這一戶')
        // Collected before any binding is removed, because the same filter would find nothing
        // afterwards. The closing message needs the count too. A household without phones is no
        // error and reports 0.
        const devices = world.devices.filter(({ households }) => households.includes(household.id))
        for (const device of devices) {
          // The predicate picks out this household alone, so a phone's other households aren't
          // selected for removal.
          removeHouseholds(world, device, ({ id }) => id === household.id)
          pushes.send({ message: `[綁定取消]${household.note}已由管理室取消綁定` }, device.pushId)
        }
        return `已經從 ${devices.length} 支手機取消綁定。`
      },
    },
  },
} satisfies Area
