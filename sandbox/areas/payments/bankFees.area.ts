/*
 * Serves the older kind of management fee that a bank collects, for one community, with a
 * household and a member added by the seed. Both queries first check the device code and then
 * compare the community id. The fees are kept per world, and settling changes those same objects,
 * so the list shows them as paid afterwards.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { createPerson } from '../../world/people.ts'
import { findDevice } from '../../world/world.ts'
import { barcodesOf, dayText, monthName, riversideHousehold } from './bills.ts'

const riverside = { id: '18091001', name: '河岸名邸' }
const note = '15 樓之 2'

/**
 * due is a day offset and may be negative. The account ends in bd_id, so 3003 gives
 * 95512002103003, and the barcodes are made from that account. The amount 2650 stands both in the
 * barcode call and in fee, and is the sum of the list, 2350 + 300, so change them together.
 */
function bankFee(bd_id: number, due: number, is_payment: number | string) {
  const atm = `9551200210${bd_id}`
  const [code1, code2, code3] = barcodesOf(due, atm, 2650)
  return {
    bd_id,
    bank_ym: `${monthName(due)}管理費`,
    tablet_note: note,
    is_payment,
    due_date: dayText(due),
    fee: 2650,
    fee_list: [
      { name: '管理費', price: 2350 },
      { name: '車位清潔費', price: 300 },
    ],
    code1,
    code2,
    code3,
    atm,
    bank_sn: '新店分行',
    bank_tel: '02-29110021',
    bank_address: '新北市新店區北新路一段 21 號',
    atm_note: '轉帳後請保留交易明細，以便對帳。',
  }
}

/**
 * is_payment is text in some fees and a number in others, so whoever reads the list has to cope
 * with both.
 */
const feesIn = defineData(() => [bankFee(3003, 15, '0'), bankFee(3002, -16, 0), bankFee(3001, -47, '1')])

/**
 * Throws for an unknown code, so a caller that goes on has a device.
 */
function deviceOf({ world, text }: Request) {
  const device = findDevice(world, text('code'))
  if (!device) throw new Refusal(401000, '裝置代碼不正確')
  return device
}

const query = { com_id: 'text', code: 'text' } as const

export default {
  title: '銀行代收管理費（舊版）',
  seed(world) {
    world.communities.push({
      ...riverside,
      city: '新北市',
      area: '板橋區',
      road: '環河西路四段 21 號',
      postalCode: '220',
      cityRegionId: 2,
      areaRegionId: 37,
      tel: '02-22580021',
      latitude: 25.0361,
      longitude: 121.4712,
      tools: { 46: 0, 49: 0, 2: 0 },
      wishes: {},
    })
    // The fee list and the push both look for this household id among a device's households.
    world.households.push({ id: riversideHousehold, community: riverside.id, note, residents: ['wenhua'] })
    world.people.push(
      createPerson({
        id: 'wenhua',
        name: '周文華',
        about: '會員，社區使用舊版銀行代收，另有各種特殊帳單',
        phone: '0918091001',
        password: world.people[0]?.password ?? '',
        referralCode: 'WH1001D',
      }),
    )
  },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3.27/BankFee/queryCommunityBankFeeMain',
        query,
        answer(request) {
          // Called just for its refusal of an unknown code.
          deviceOf(request)
          return request.text('com_id') === riverside.id
            ? { is_mm_fee: '1', community: riverside.name, mm_banksn: '812', mm_bank: '台新銀行' }
            : { is_mm_fee: '0', community: '', mm_banksn: '', mm_bank: '' }
        },
      },
      {
        method: 'GET',
        path: '/v3.27/BankFee/queryCommunityBankFeeList',
        query,
        // Another household or community gets an empty list, not a refusal.
        answer: (request) =>
          deviceOf(request).households.includes(riversideHousehold) && request.text('com_id') === riverside.id
            ? feesIn(request.world)
            : [],
      },
    ],
  },
  actions: {
    settleBankFees: {
      title: '銀行代收管理費全部入帳',
      run({ world }) {
        for (const fee of feesIn(world)) fee.is_payment = 1
        return `${riverside.name}的管理費已經入帳。`
      },
    },
    remindOfBankFee: {
      title: '推播：銀行代收管理費開始繳費',
      run({ world, pushes }) {
        const additionalData = { FeatureName: 'payment', Details: { ComId: riverside.id } }
        for (const { households, pushId } of world.devices)
          if (households.includes(riversideHousehold))
            pushes.send({ title: '繳交管理費', message: '本期管理費可以繳費了。', additionalData }, pushId)
        return `已經通知${riverside.name}的住戶。`
      },
    },
  },
  samples: [
    { title: '繳交管理費', address: `/paymentList/${riverside.id}`, as: 'wenhua' },
    { title: '繳交管理費，沒有帳單', address: `/paymentList/${riverside.id}`, as: 'jiahao' },
    { title: '繳交管理費，尚未開放', address: '/paymentList/18030501', as: 'yijun' },
    { title: '管理費明細', address: '/paymentDetail/3003', as: 'wenhua', prepare: 'handOverBankFees' },
  ],
} satisfies Area
