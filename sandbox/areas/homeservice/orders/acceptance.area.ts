/*
 * Seeds one sample order and serves its acceptance records in two steps. The first route lists the
 * records of an order; the second takes one of the listed ids and answers with the checks before
 * and after the work. Both read the same records table, so an id from the list can be looked up.
 * The forms are fixed data, and the id decides how much of them is shown.
 */
import type { Acceptance } from '../../../../src/backend/records/orders.ts'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { picture } from '../../../files.ts'
import { findOwnOrder } from '../../../world/orders.ts'
import { line } from '../../../world/servicePictures.ts'
import { inDays } from '../../../world/time.ts'
import { dateText } from '../../../world/world.ts'
import { addSampleOrder, samplePages, type OrderSample } from './sampleOrder.ts'

type Detail = Acceptance['AcceptanceFormList'][number]['BeforeServiceDetail']
type Item = Detail['ItemList'][number]
type Check = Item['DetailList'][number]

/**
 * The list route compares an order with the first entry's id, so the sample with the records has
 * to stay first.
 */
const samples: (OrderSample & { title: string })[] = [
  {
    id: 45_401,
    title: '有服務驗收內容',
    service: 202,
    items: { 直立式洗衣機: 1, 滾筒式洗衣機: 1 },
    payment: 2,
    isPaid: true,
    isRead: true,
    daysAgo: 12,
    stages: [1, 7, 10, 9],
  },
]

/**
 * With a question alone, the check counts as normal and has no remark.
 */
const check = (Question: string, CheckboxAnswer = '正常', InputAnswer = '', AbnormalReason = ''): Check => ({
  Question,
  CheckboxAnswer,
  InputAnswer,
  AbnormalReason,
})

/**
 * The extra fields are spread last, so they replace the defaults, such as the empty AbnormalReason
 * and CanService.
 */
const item = (ItemType: string, ItemName: string, DetailList: Check[], more: Partial<Item> = {}): Item => ({
  ItemType,
  ItemName,
  AbnormalReason: '',
  CanService: true,
  DetailList,
  ...more,
})

const [upright, drum] = ['直立式洗衣機', '滾筒式洗衣機']
const rusty = { AbnormalReason: '固定螺絲鏽死，強行拆卸會損壞機身' }

/**
 * Record 4541 shows this list from index 2 on, so it gets just the last machine. Reordering the
 * items, or adding one, changes that record too.
 */
const checkBefore: Detail = {
  UpdateName: '游振宇',
  Note: '滾筒式洗衣機的螺絲鏽死，已向客戶說明無法拆洗。',
  ItemList: [
    item(drum, '陽台', [check('外觀', '異常', '', '右側有凹痕'), check('可否拆卸', '異常', '', '螺絲鏽死')], {
      CanService: false,
      ...rusty,
    }),
    item(upright, '浴室', [check('外觀'), check('運轉聲音'), check('排水', '不檢查此項目')]),
    item(upright, '', [check('外觀', '異常', '操作面板貼膜脫落')]),
  ],
}

/**
 * The same three machines in the same order as before the work. The drum machine couldn't be taken
 * apart, so it has no checks and its AcceptancePass is null, neither passed nor failed.
 */
const acceptAfter: Detail = {
  UpdateName: '游振宇',
  Note: '',
  ItemList: [
    item(drum, '陽台', [], { AcceptancePass: null }),
    item(upright, '浴室', [check('內槽清潔'), check('試運轉', '正常', '脫水 3 分鐘')], { AcceptancePass: true }),
    item(upright, '', [check('內槽清潔'), check('試運轉', '異常', '', '脫水時有異音')], {
      AcceptancePass: false,
      AbnormalReason: '脫水異音，已安排下週複檢',
    }),
  ],
}

const signature = (path: string) => picture(280, 120, line(path, '#2f3433', 4))
/**
 * acceptanceDetail passes these same paths to fileUrl, so a renamed key has to change there as
 * well.
 */
const files = {
  '/signatures/customer.png': signature('M30 80c20-60 40-50 30-10s10 30 30-20 30 40 50 10 20-40 40 0 30 10 60-10'),
  '/signatures/staff.png': signature('M36 40h60M66 24v72M110 60c20-40 30 0 20 30s40-60 60-20 20 20 46-10'),
}

/** Two records: a finished one, and one whose acceptance the staff haven't completed. */
const records: Record<number, { name: string; isDone: boolean; daysAgo: number }> = {
  4540: { name: '洗衣機清洗', isDone: true, daysAgo: 8 },
  4541: { name: '洗衣機複檢', isDone: true, daysAgo: 1 },
}

function acceptanceDetail({ number, fileUrl }: Request): Acceptance {
  const record = records[number('OrderAcceptanceId')]
  if (!record) throw new Refusal(404000, '找不到這份驗收單')
  const isFirst = number('OrderAcceptanceId') === 4540
  // Record 4540 gets both halves, both customer signatures and the notices. For 4541 the second
  // half is null, its signature an empty string and the notices null. The sort numbers put the
  // upright type before the drum type, although the item lists start with the drum.
  return {
    ServiceAt: dateText(inDays(-record.daysAgo)),
    OrderAcceptanceItemTypeSort: {
      OrderAcceptanceItemTypeSorts: [
        { OrderAcceptanceItemType: drum, OrderAcceptanceFormItemTypeSort: 2 },
        { OrderAcceptanceItemType: upright, OrderAcceptanceFormItemTypeSort: 1 },
      ],
    },
    AcceptanceFormList: [
      {
        BeforeServiceDetail: isFirst ? checkBefore : { ...checkBefore, ItemList: checkBefore.ItemList.slice(2) },
        AfterServiceDetail: isFirst ? acceptAfter : null,
        VendorSignImageUrl: fileUrl('/signatures/staff.png'),
      },
    ],
    BeforeServiceSignImageUrl: fileUrl('/signatures/customer.png'),
    AfterServiceSignImageUrl: isFirst ? fileUrl('/signatures/customer.png') : '',
    BeforeServiceNotices: isFirst ? ['清洗前請先取出槽內衣物。', '拆洗約需 90 分鐘，期間請勿用水。'] : null,
  }
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：服務驗收',
  files,
  seed: (world) => samples.forEach((sample) => addSampleOrder(world, sample)),
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/v2/OrderSendJob/GetOrderAcceptanceByOrderId',
        scheme,
        query: { OrderId: 'id' },
        answer({ world, device, number }) {
          const order = findOwnOrder(world, device, number('OrderId'))
          // The order has to be the device's own first; an own order other than the sample then
          // gets null instead of a list.
          if (order.id !== samples[0]?.id) return null
          // Object.entries gives the keys as text, in ascending order for whole numbers, so each
          // id is turned back into a number.
          return Object.entries(records).map(([id, { name, isDone, daysAgo }]) => ({
            OrderAcceptanceId: Number(id),
            OrderAcceptanceName: name,
            ServiceAt: dateText(inDays(-daysAgo)),
            AcceptanceFormList: [{ AfterServiceStatusId: isDone ? 3 : 1 }],
          }))
        },
      },
      {
        method: 'GET',
        path: '/v2/OrderSendJob/GetAcceptanceDetailByOrderAcceptanceId',
        scheme,
        query: { OrderAcceptanceId: 'id' },
        answer: acceptanceDetail,
      },
    ],
  },
  samples: samplePages(samples),
} satisfies Area
