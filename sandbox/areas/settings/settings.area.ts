/*
 * Answers account and door requests for a settings area, seeds the members its samples need, and
 * offers actions that force errors a tester could hardly cause otherwise. Seeding adds two
 * communities, their households and one member of staff, then three social members. The door route
 * and the codes offered for scanning are built on the same community ids, so the two have to
 * change together. The actions work on shared state: the verification codes, and the error waiting
 * for the next social link.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { linkErrors, nextLinkErrorIn } from '../../hosts/accounts/socialLinks.ts'
import { invoiceSamples } from '../../hosts/core/invoices.ts'
import { newAccount } from '../../world/accounts.ts'
import { householdsOf } from '../../world/devices.ts'
import { createPerson, loginTypes } from '../../world/people.ts'
import { createLink } from '../../world/socialLinks.ts'
import { findByPhone, type World } from '../../world/world.ts'

/**
 * The two phone checks further down both answer true for this number: the first counts it as a
 * member, the second says that the member was deleted.
 */
const deletedMemberPhone = '0988000111'
const doorCommunity = '18012603'
const labCommunity = '17041003'

/** A member of staff, who sees the test entries of the product information page. */
function addStaffMember(world: World) {
  // The first community serves as the model for the new ones. In a world without communities
  // nothing is added, not even the member of staff.
  const [model] = world.communities
  if (!model) return
  // Overrides what the new buildings must not inherit from the model: its builder, its tools and
  // its wishes. Everything else is taken over.
  const plain = { ...model, builder: undefined, tools: { 46: 0, 49: 0 }, wishes: {} }
  // The spread copies only the top level, so both entries would share the nested objects of plain.
  // structuredClone gives each its own, and a later change to one community's tools doesn't reach
  // the other or the model.
  world.communities.push(
    structuredClone({ ...plain, id: doorCommunity, name: '拾光大樓', road: '縣民大道二段 68 號' }),
    structuredClone({ ...plain, id: labCommunity, name: '研創會館', road: '新站路 16 號' }),
  )
  // The residents refer to the id of the person added below. One member lives in two communities,
  // so a door test can succeed with one household and fail with another.
  world.households.push(
    { id: 7101, community: doorCommunity, note: '7 樓之 1', residents: ['guowei'] },
    { id: 7102, community: doorCommunity, note: '7 樓之 2', residents: ['guowei'] },
    { id: 7201, community: labCommunity, note: '2 樓之 1', residents: ['guowei'] },
  )
  // The password is that of the first person in the world, or empty if there is none. The account
  // starts from newAccount, and the keys after the spread replace its values.
  world.people.push(
    createPerson({
      id: 'guowei',
      name: '黃國維',
      about: '會員，Dovrin 的工程師，可以測試門禁，交易 PIN 碼已失效',
      phone: '0910246810',
      password: world.people[0]?.password ?? '',
      referralCode: 'GW6810D',
      email: 'guowei.huang@example.com',
      pinStatus: 3,
      account: { ...newAccount, pin: '407318', wrongPins: 5 },
      socialLinks: [
        { ...createLink({ type: 2, userId: 'facebook-guowei', email: 'guowei.huang@example.com' }), movedAt: 0 },
        {
          ...createLink({ type: 4, userId: 'apple-guowei', email: 'gw.huang@example.com' }),
          movedAt: 0,
          failed: ['點數與優惠券'],
        },
      ],
    }),
  )
}

/** Social members who aren't asked to upgrade, so that they can reach the account deletion. */
function addSocialMembers({ people }: World) {
  for (const [id, name, provider, loginType, email, referralCode] of [
    ['xinyu', '吳欣瑜', 'Google', loginTypes.google, '', 'XY1103D'],
    ['peishan', '蔡佩珊', 'Facebook', loginTypes.facebook, 'peishan.tsai@example.com', 'PS0417D'],
    ['chengen', '鄭承恩', 'Apple', loginTypes.apple, '', 'CE0826D'],
  ] as const) {
    const about = `舊的 ${provider} 會員，還沒收到升級通知，可以刪除帳號`
    // These members have neither phone nor password, so they can only be told apart by their login
    // type and id.
    people.push(
      createPerson({ id, name, about, loginType, email, referralCode, phone: '', password: '', transferEnded: null }),
    )
  }
}

function openDoor({ world, device, text, number }: Request) {
  // Searches only the households of the requesting device, so the id of someone else's household
  // is refused just like an unknown one.
  const household = householdsOf(world, device).find(({ id }) => id === number('TabletId'))
  // The code must name the household's own community. edge-18012603-lobby opens for household 7101
  // in 18012603 but not for 7201 in 17041003. The hyphen after the id stops a longer id that
  // begins with the same digits from matching.
  if (!household || !text('Qrcode').startsWith(`edge-${household.community}-`))
    throw new Refusal(403000, '此戶別無法開啟這道門')
}

export default {
  title: '設定',
  seed(world) {
    addStaffMember(world)
    addSocialMembers(world)
  },
  actions: {
    expireCodes: {
      title: '讓驗證碼與剛確認過的密碼逾時',
      run({ codes }) {
        codes.expire()
        return '已發送的驗證碼都已過期；變更手機帳號時要重新確認密碼。'
      },
    },
    toggleCodeLimit: {
      title: '開啟或解除驗證碼的發送上限',
      run({ codes }) {
        // Flipped first and read afterwards, so the message describes the new state.
        codes.isLimitReached = !codes.isLimitReached
        return codes.isLimitReached ? '驗證碼已達發送上限。' : '可以再發送驗證碼了。'
      },
    },
    refuseNextLink: {
      title: '拒絕下一次社群帳號的連結或移除',
      inputs: {
        code: { label: '原因', options: () => Object.entries(linkErrors).map(([value, label]) => ({ value, label })) },
      },
      run({ world, text }) {
        // The options offer the keys of linkErrors as values, which is why the chosen code also
        // finds its text for the message.
        nextLinkErrorIn(world).code = text('code')
        return `下一次會失敗：${linkErrors[text('code')]}。`
      },
    },
  },
  routes: {
    core: [
      {
        method: 'PUT',
        path: '/Account/Pic',
        scheme: 'CommunityUserToken',
        body: { Pic: 'file' },
        // void discards the value of the assignment, so the route stores the picture on the member
        // and answers with nothing.
        answer: ({ member, saveFile }) => void (member.picture = saveFile('Pic')),
      },
      {
        method: 'POST',
        path: '/v4.9/ElectricLock',
        scheme: 'CommunityUser',
        body: { Qrcode: 'text', TabletId: 'number' },
        answer: openDoor,
      },
    ],
    ecommerce: [
      {
        method: 'GET',
        path: '/Account/CheckIsHarvoMemberByPhone',
        query: { Phone: 'text' },
        // Read together with the next route: true here and false there is a current member, true
        // in both is a deleted one, and false here is an unknown number.
        answer: ({ world, text }) => text('Phone') === deletedMemberPhone || Boolean(findByPhone(world, text('Phone'))),
      },
      {
        method: 'GET',
        path: '/Account/CheckIsDeletedHarvoMemberByPhone',
        query: { Phone: 'text' },
        answer: ({ text }) => text('Phone') === deletedMemberPhone,
      },
    ],
  },
  // The door code is built from doorCommunity so that it has the prefix openDoor looks for; any
  // ending after the hyphen would do.
  codes: () => [
    { code: `edge-${doorCommunity}-lobby`, about: '拾光大樓的門禁條碼（黃國維：產品資訊 → 門禁測試）' },
    { code: deletedMemberPhone, about: '已刪除會員的手機號碼（訪客驗證手機）' },
    { code: '04595257', about: '格式正確的統一編號' },
    { code: invoiceSamples.unknownBarcode, about: '無效的手機條碼' },
    { code: invoiceSamples.uncheckedBarcode, about: '財政部無法檢核的手機條碼' },
    { code: invoiceSamples.failingDonation, about: '暫時無法設定的捐贈碼（台灣展翅協會）' },
  ],
  samples: [
    { title: '設定', address: '/setting/', as: 'yijun' },
    { title: '設定（訪客）', address: '/setting/', as: 'visitor' },
    { title: '介面廣告設定', address: '/setting/interfaceAdsHide', as: 'yijun' },
    { title: '產品資訊（含測試功能）', address: '/appInfo/', as: 'guowei' },
    { title: '系統資訊', address: '/appInfo/appData', as: 'yijun' },
    { title: '技術開發小圈圈', address: '/rdLab/', as: 'yijun' },
    { title: '個人檔案', address: '/setting/profileEdit', as: 'yijun' },
    { title: '個人檔案升級認證', address: '/setting/profileEdit', as: 'meiling' },
    { title: '交流廳設定', address: '/setting/profileShared', as: 'yijun' },
    { title: '帳號管理', address: '/setting/accountManage', as: 'yijun' },
    { title: '帳號管理（還沒有密碼）', address: '/setting/accountManage', as: 'shufen' },
    { title: '變更手機帳號', address: '/setting/changeAccount', as: 'yijun' },
    { title: '變更密碼', address: '/setting/changePassword', as: 'yijun' },
    { title: '第一次設定密碼', address: '/setting/changePassword?userType=guest', as: 'shufen', view: 'loginScreen' },
    { title: '驗證 E-mail', address: '/setting/verificationMail', as: 'zhihao' },
    {
      title: '驗證手機（會員）',
      address: '/setting/verificationMobilePhone?userType=member',
      as: 'yijun',
      view: 'serviceScreen',
    },
    {
      title: '驗證手機（訪客）',
      address: '/setting/verificationMobilePhone?userType=guest',
      as: 'visitor',
      view: 'serviceScreen',
    },
    { title: '交易 PIN 碼（已失效）', address: '/setting/transactionPIN', as: 'guowei' },
    { title: '社群帳號連結', address: '/setting/socialAccountLink', as: 'yijun' },
    { title: '資料移轉進度', address: '/setting/dataTransferProgress', as: 'yijun' },
    { title: '資料移轉進度（Facebook、Apple）', address: '/setting/dataTransferProgress', as: 'guowei' },
    { title: '進階帳號管理', address: '/setting/advancedAccountManage', as: 'zhihao' },
    { title: '進階帳號管理（Facebook 會員）', address: '/setting/advancedAccountManage', as: 'peishan' },
    { title: '電子發票設定', address: '/setting/invoiceSetting', as: 'yijun' },
    { title: '個人電子發票', address: '/setting/invoicePersonal', as: 'yijun' },
    { title: '公司統一編號', address: '/setting/invoiceCompanyTaxID', as: 'zhihao' },
    { title: '捐贈發票', address: '/setting/invoiceDonate', as: 'yijun' },
    { title: '手機條碼載具', address: '/setting/invoiceMobileBarcode', as: 'yijun' },
  ],
} satisfies Area
