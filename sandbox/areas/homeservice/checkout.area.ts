/*
 * Supplies what the checkout page needs around an order: the community, saved addresses, pickup
 * fee, and the choices for channel and contact. Nearly all of it is read from the world or from
 * fixed lists. The one route that writes changes the address on an order of the caller's own, in
 * place, so later reads of that order see it.
 */
import type { Area, Sample } from '../../area.ts'
import { pickupFees } from '../../world/fees.ts'
import { findOwnOrder } from '../../world/orders.ts'
import { findService } from '../../world/services.ts'
import { communityInfo } from '../../world/views.ts'
import { channels } from './channels.ts'
import { findPostalCode } from './delivery.ts'

/**
 * The app gets these with ids that count from 1 in this order, so add new ones at the end to keep
 * the ids as they are.
 */
const contactMethods = ['聊天室', '電話', 'E-mail']
const contactTimes = ['上午 09:00 - 12:00', '下午 13:00 - 18:00', '晚上 18:00 - 21:00']

/**
 * Every sample opens the same address. The prepared order and the member make the difference
 * between them.
 */
const checkout = (title: string, prepare: string, as = 'yijun'): Sample => ({
  title: `結帳：${title}`,
  address: '/service/serviceCheckout/',
  view: 'serviceScreen',
  prepare,
  as,
})

export default {
  title: '到府服務：結帳',
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/Consumer/GetCommunityInfo',
        scheme: 'DeviceToken',
        answer: ({ world, device }) => communityInfo(world, device),
      },
      {
        method: 'GET',
        path: '/Consumer/GetAddress',
        scheme: 'DeviceToken',
        // A phone without a known member, such as a visitor's, gets an empty list.
        answer: ({ world, device }) => ({
          ServiceAccountAddressReply: world.people.find(({ id }) => id === device.member)?.account.addresses ?? [],
        }),
      },
      {
        method: 'POST',
        path: '/Order/UpdateOrderAddressByConsumer',
        scheme: 'DeviceToken',
        body: { OrderId: 'id', Name: 'text', Phone: 'text', City: 'text', Area: 'text', Address: 'text' },
        answer({ world, device, number, text }) {
          // Writes into the order's request and leaves its other fields as they were. The postal
          // code is looked up from city and area without the street, and only its first three
          // digits are kept, so 12345 would become 123. If the lookup finds nothing, the field
          // becomes undefined.
          Object.assign(findOwnOrder(world, device, number('OrderId')).request, {
            name: text('Name'),
            phone: text('Phone'),
            post_id: findPostalCode(text('City') + text('Area'))?.slice(0, 3),
            city: text('City'),
            area: text('Area'),
            address: text('Address'),
          })
        },
      },
      {
        method: 'GET',
        path: '/Main/{serviceId}/ContactPickupFee',
        scheme: 'DeviceToken',
        // The service names a kind of fee, and the amounts come from the shared table. A service
        // without one gets null, which differs from a fee that is free.
        answer({ number }) {
          const { pickupFee } = findService(number('serviceId'))
          return pickupFee ? pickupFees[pickupFee] : null
        },
      },
      {
        method: 'GET',
        path: '/Order/GetChannelTypes',
        scheme: 'DeviceToken',
        // Object keys are text, so the ids are turned back into numbers. Whole-number keys come in
        // rising order, so the list runs 1, 2, 3, 4, 6, 10, 99 however the table is written.
        answer: () => Object.entries(channels).map(([id, name]) => ({ channel_type_id: Number(id), name })),
      },
      {
        method: 'GET',
        path: '/PlatformConsultation/GetContactMethodList',
        // The first method gets Id 1 and the third Id 3, so an Id of 0 never stands for a choice.
        answer: () => ({
          ContactMethodList: contactMethods.map((ContactMethod, index) => ({ Id: index + 1, ContactMethod })),
        }),
      },
      {
        method: 'GET',
        path: '/PlatformConsultation/GetContactTimeList',
        // Numbered in the same way as the methods, but the two lists are separate: Id 2 is the
        // phone there and the afternoon here.
        answer: () => ({ ContactTimeList: contactTimes.map((ContactTime, index) => ({ Id: index + 1, ContactTime })) }),
      },
    ],
  },
  codes: () => [{ code: '12345675', about: '結帳的公司統一編號' }],
  samples: [
    checkout('會員，有常用地址與手機條碼', 'checkOutCleaning'),
    checkout('會員，沒有常用地址', 'checkOutCleaning', 'zhihao'),
    checkout('會員，電話還沒驗證', 'checkOutCleaning', 'yating'),
    checkout('訪客', 'checkOutCleaning', 'visitor'),
    checkout('從推薦連結進來', 'checkOutReferred'),
    checkout('連結帶著折扣碼', 'checkOutWithCode'),
    { ...checkout('連結帶著不能用的折扣碼', 'checkOutWithRefusedCode'), showsErrors: true },
    checkout('多件優惠，可附照片', 'checkOutAirConditioners'),
    checkout('必須附照片', 'checkOutLamp'),
    checkout('估價服務', 'checkOutRepair'),
    checkout('商品規格', 'checkOutTowels'),
    checkout('商品與收件人，廠商開立發票', 'checkOutHerbs'),
    checkout('超商取貨', 'checkOutBoxes'),
    checkout('寄件，三戶各有不同的電聯費', 'checkOutParcels'),
    checkout('黑貓寄件', 'checkOutTCatParcels'),
    checkout('Apple Pay：App 不支援，所以不提供', 'checkOutKitchen'),
    checkout('選信用卡：App 不認得的付款時機', 'checkOutPetSitting'),
    checkout('衣物送洗，電聯收件要加價', 'checkOutLaundry'),
    checkout('棉被送洗，電聯收件免費', 'checkOutQuilts'),
    checkout('鞋包送洗，自填地址', 'checkOutShoes'),
    checkout('廠商諮詢', 'checkOutPainting'),
    checkout('廠商諮詢，沒有未結束的諮詢單', 'checkOutPainting', 'zhihao'),
    checkout('平台諮詢', 'checkOutQuestion'),
  ],
} satisfies Area
