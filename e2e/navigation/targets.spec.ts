/*
 * These tests check the routing of links and pushes in two ways. For a member, `follow` runs a
 * table of targets through the app's own modules in one page and returns the addresses reached,
 * which must equal the table. For a visitor, each link must instead raise a question that names
 * what is lacking, either a community or a membership. A new target needs a row in the right
 * table, placed so that its neighbours lead elsewhere.
 */
import { expect, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

/** What leads to a page: a deep link, or a push's feature name with its data and details. */
type Way = string | [feature: string, data: object, details?: object]
/**
 * The address is compared with the router's as a plain string, so it has to be written with the
 * same encoding and the same closing slash.
 */
type Target = [way: Way, address: string]

/** Follows one after another, and returns the addresses that they led to. Neighbours need different addresses. */
const follow = (page: Page, targets: Target[]) =>
  inApp(
    page,
    async (targets) => {
      // The modules are imported inside the page, so the functions act on the router of the
      // running app.
      const { openByUrlScheme } = await import('@/navigation/links/urlScheme')
      const { pushAction } = await import('@/navigation/push/routing')
      const { frontRouter } = await import('@/shell/router/views')
      const reached: Target[] = []
      for (const [way, address] of targets) {
        // Taking a string apart yields single letters, but they are used only in the branch for
        // pushes. There the data lies flat beside the name and the details stay nested: the
        // feedback row becomes `{ foreground: false, FeatureName: 'feedback', Id: 3301, Details: {
        // ComId: '18030501' } }`.
        const [FeatureName, data, Details] = way
        if (typeof way === 'string') await openByUrlScheme(`redezedavared://${way}`, undefined, { trusted: true })
        else
          await pushAction(
            { additionalData: { foreground: false, FeatureName, ...(data as object), Details } },
            'tipClick',
          )
        const deadline = Date.now() + 5000
        // The address alone isn't enough: the router must also allow the next page change, or the
        // following target could come in the middle of this one.
        const isThere = () => frontRouter().allowPageChange && frontRouter().currentRoute.url === address
        do await new Promise((resolve) => setTimeout(resolve, 20))
        while (!isThere() && Date.now() < deadline)
        // After five seconds the address is recorded even if it is wrong, so one failing target
        // shows up in the final comparison and doesn't end the run.
        reached.push([way, frontRouter().currentRoute.url])
      }
      return reached
    },
    targets,
  )

const community = '18030501'
/**
 * The values become single segments of an address, so their slashes and colon are encoded:
 * 2027/01/02 turns into 2027%2F01%2F02 and 09:30 into 09%3A30.
 */
const dates = { ReleaseTabletDate: '2027/01/02', DayOfTheWeek: 6, AppPushTime: '09:30' }

/**
 * The order of the rows matters. `Comm` and `quiz` both lead to /informationStation/0, so
 * `readingRoom` stands between them; side by side, the second would count as reached without
 * moving. A tab letter can become a position counted from 0, as in `Col?tab=C`, which ends in /2.
 */
const links: Target[] = [
  ['profile', '/setting/profile'],
  ['Self', '/setting/profileEdit'],
  ['More', '/appInfo/'],
  ['login', '/barcode/'],
  ['inviteFamily', '/inviteFamily/inviteFamily'],
  ['acceptInvite?serialNum=DOVRIN88', encodeURI('/inviteFamily/acceptInvite/DOVRIN88/晴川苑/B 棟 12 樓之 4')],
  ['adDetail?id=25062501', '/adDetail/25062501'],
  ['campaign-banner?pageId=2', '/campaign-banner/2'],
  ['Ann', '/communityList/announcementList'],
  ['Ann?ann_id=4601', `/announcement/announcementDetail/4601/${community}`],
  ['postal?tab=B', '/communityList/postal'],
  ['Col?tab=C', '/collectionPayment/2'],
  ['Msg', '/myMsg/'],
  ['Res', '/communityList/facilityList'],
  ['vote', '/vote/voteList'],
  ['feedback', '/communityList/feedbackList'],
  ['rulesDetail', '/communityList/rulesList'],
  ['Gas', '/communityList/communityGas'],
  ['Com_Store', '/communityList/communityStoreList'],
  ['intercomOpen', '/intercom/intercomOpen'],
  ['intercom', `/intercom/intercomNoInstall/${community}`],
  ['bill', '/billList/'],
  ['bill?id=1001', '/billDetail/1001'],
  ['billKGI?id=2002', '/billKGIDetail/2002'],
  ['Comm', '/informationStation/0'],
  ['readingRoom', '/informationStation/1'],
  ['quiz', '/informationStation/0'],
  ['myTickets', '/myTickets/'],
  ['myBonus', '/myBonus'],
  ['myBonus?tab=2', '/myBonus/2'],
  ['redeemCoupons?couponId=31', '/myBonus/redeemCoupons/31'],
  ['game', '/gameCenter/gameCenter'],
  ['officialStores', '/officialStore/officialStoreList'],
  ['appointedStore', '/appointedStore/appointedStoreList'],
  ['appointedStore?keyword=a', '/appointedStore/appointedStoreSearch/a'],
  ['easylife?tab=1', '/zoduzavo/zoduzavoList/1/no/no'],
  ['mCard', '/zoduzavo/memberCards'],
  ['mCard?id=1', '/zoduzavo/memberCardDetail/1'],
  ['GSP_v2', '/zoduzavo/gasStationPrice'],
  ['linkRule?linkType=17', '/zoduzavo/gasStationList'],
  ['invoice', '/zoduzavo/zoduzavoInvoice'],
  ['invoice_v2', '/zoduzavo/zoduzavoInvoiceV2'],
  ['invoice_v2_award', '/zoduzavo/zoduzavoInvoiceAward'],
  ['consultOrderList', '/chat/consultOrderList'],
  ['consultOrderDetail?orderId=46105', '/chat/consultOrderDetail/46105'],
  ['quickConsultation?s_id=401', '/chat/chatDetail/platform-401-yijun/EcPlatformConsultation'],
  ['EVCharging', '/chargingStation'],
  ['orderFood?comId=21090302;tableNo=A2', '/orderFood/21090302/A2'],
  ['communityMain', '/communityMain'],
  ['index', '/'],
]

/**
 * The same feature can lead to different pages depending on its data. `BA-alert` with an Id opens
 * that alert, and without one it opens the list for the tablet. An assembly without a TopicId gets
 * 0 as its last segment.
 */
const pushes: Target[] = [
  [['Res', {}, { ComId: community }], `/facility/facilityRecord/${community}`],
  [['Guest', {}, { CommunityId: community }], `/visitor/visitorRecord/${community}`],
  [['payment', {}, { ComId: community }], `/paymentList/${community}`],
  [['feedback', { Id: 3301 }, { ComId: community }], `/feedback/feedbackDetail/3301/${community}`],
  [['rulesDetail', { StatuteId: 5201 }], '/rules/rulesDetail/5201'],
  [['communityPoint', {}, { TabletId: 1203 }], '/communityInfo/communityPoint/1203/total'],
  [['communityTableFoodForm', {}, { ComId: community }], `/orderFood/${community}/myOrders`],
  [['postal', {}, { ComId: community, tab: 'B' }], `/postal/${community}/1`],
  [['Gas', { Id: 41 }, { ComId: community }], `/communityGas/${community}/41`],
  [['BA-alert', { Id: 3 }, { ComId: community }], `/BAalertDetail/${community}/3`],
  [['BA-alert', {}, { ComId: community, TabletId: 1203 }], '/cloudMachine/AlarmList?tabletId=1203'],
  [
    ['UnitOwnerAssembly', { Type: 'Route' }, { Path: 'assemblyDetail', Data: { Assembly: 101 } }],
    '/communityActivity/unitOwnerAssembly/assemblyDetail/101/0',
  ],
  [
    ['UnitOwnerAssembly', { Type: 'Route' }, { Path: 'topicDetail', Data: { Assembly: 101, TopicId: 2 } }],
    '/communityActivity/unitOwnerAssembly/topicDetail/101/2',
  ],
  [['EVCharging', {}, { OrderId: 7114 }], '/chargingStation/chargingRecordInfo/7114'],
  [
    ['EVCharging', {}, { Type: 'ScheduleStartFailed', ScheduleId: 510 }],
    '/chargingStation/chargingScheduleHistory/510',
  ],
  [
    ['ChatRoom', {}, { roomId: 'vendor-403-yijun', Service: 'EcConsultation' }],
    '/chat/chatDetail/vendor-403-yijun/EcConsultation',
  ],
  [['awakeUserRight', {}, dates], '/awakeUser/awakeUserRight/2027%2F01%2F02/6/09%3A30'],
  [['disableAccess', {}, dates], '/awakeUser/disableAccess/2027%2F01%2F02/6/09%3A30'],
]

test('every link and push about a page opens it', async ({ page }) => {
  // All targets share one test and one page, and each may take up to five seconds, so the usual
  // time limit is tripled.
  test.slow()
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await startAs(page, 'yijun')
  const targets = [...links, ...pushes]
  expect(await follow(page, targets)).toEqual(targets)
})

/**
 * These links ask a visitor for a community, while those in `memberPages` ask for a sign-in. The
 * link is chosen by what it needs first, so one that changes its requirement has to move to the
 * other list.
 */
const communityPages = [
  ...['Ann', 'Cal', 'postal', 'Col', 'Msg', 'Res', 'vote', 'feedback', 'rulesDetail', 'Gas', 'Com_Store', 'bill'],
  ...['communityMain', 'intercom', 'inviteFamily', 'EVCharging'],
]
const memberPages = [
  ...['Self', 'myTickets', 'myBonus', 'redeemCoupons', 'appointedStore', 'serviceOrderList', 'serviceOrderDetail'],
  ...['consultOrderList', 'quickConsultation?s_id=401', 'quiz?quizId=4', 'PlusPay', 'game?gameId=11;gameType=1'],
]

test('a visitor is told what a link needs', async ({ page }) => {
  await startAs(page, 'visitor')
  const needs = [
    ...communityPages.map((link) => [link, 'Dovrin社區專屬服務'] as const),
    ...memberPages.map((link) => [link, '註冊/登入會員'] as const),
  ]
  for (const [link, title] of needs) {
    await inApp(
      page,
      async (link) => {
        const { openByUrlScheme } = await import('@/navigation/links/urlScheme')
        void openByUrlScheme(`redezedavared://${link}`) // ends when the question is answered
      },
      link,
    )
    const question = page.getByRole('dialog')
    // The link is passed as the message, so a failure inside the loop tells which one it was.
    await expect(question, link).toHaveAccessibleName(title)
    await page.keyboard.press('Escape')
    // The question has to be gone before the next link is opened. Neighbouring links expect the
    // same title, so one left open would satisfy the next check.
    await expect(question).toHaveCount(0)
  }
})
