/*
 * Lets a phone list, open and mark as read the builder's announcements of the communities it
 * belongs to, and adds an action that posts a new one. The list, the detail view, the community
 * lookup and the mark-all call go through readable, so an id from somebody else's community is
 * refused just like an unknown id. Read state is kept per household: list asks isUnread, while
 * opening an announcement or marking all calls markRead with the device's households. The array
 * from builderAnnouncementsIn is shown in its own order, without sorting.
 */
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { pdf } from '../../../files.ts'
import { communitiesOf } from '../../../world/devices.ts'
import { dateText } from '../../../world/world.ts'
import { notifyHousehold } from '../office.ts'
import { builderAnnouncementsIn, builderTypes, reception, type BuilderAnnouncement } from './builderAnnouncements.ts'
import { householdsIn, isUnread, markRead } from './readers.ts'

const qinghe = '21090302'

/** What this phone may read, in one community or in all. */
function readable({ world, device }: Request, wanted = '') {
  const own = communitiesOf(world, device)
  return builderAnnouncementsIn(world).filter(
    ({ community }) => own.includes(community) && (!wanted || community === wanted),
  )
}

/**
 * Shared by the list and the detail view, so both show the same heading. A type without an entry
 * in builderTypes leaves type_name undefined.
 */
const headOf = ({ title, time, type }: BuilderAnnouncement) => ({
  title,
  start_time: dateText(time),
  type_name: builderTypes.find(({ id }) => id === type)?.name,
})

function list(request: Request) {
  const { device, text, number } = request
  const matches = readable(request, text('ComId')).filter(
    ({ type }) => !text('AnnTypeId') || type === number('AnnTypeId'),
  )
  // Offset counts from 1: Offset 11 with MaxCount 10 becomes slice(10, 20), the 11th to 20th
  // match. It has to be at least 1, because slice counts a negative start from the end.
  const first = number('Offset') - 1
  return {
    view: matches.slice(first, first + number('MaxCount')).map((announcement) => ({
      ...headOf(announcement),
      id: announcement.id,
      has_read: !isUnread(announcement, device.households),
      is_top: announcement.pinned ?? 0,
    })),
  }
}

/**
 * Without a community the search covers all those of the device, which is how a bare announcement
 * id can be opened.
 */
function find(request: Request, community?: string) {
  const announcement = readable(request, community).find(({ id }) => String(id) === request.text('ann_id'))
  if (!announcement) throw new Refusal(404001, '找不到這則公告')
  return announcement
}

/**
 * Opening counts as reading, so this GET changes state. A withdrawn announcement is still
 * answered, with status 0 instead of a refusal, and one without files gets a null file_list, not
 * an empty one.
 */
function detail(request: Request) {
  const announcement = find(request, request.text('com_id'))
  markRead([announcement], request.device.households)
  return {
    ...headOf(announcement),
    status: announcement.isWithdrawn ? 0 : 1,
    body: announcement.html,
    file_list:
      announcement.files?.map((path) => ({ file_path: path, pic_path: [{ new_path: request.fileUrl(path) }] })) ?? null,
  }
}

/**
 * The reception centre has no categories and gets an empty list. Switched-off types are sent too,
 * marked with status 0.
 */
const types = ({ text }: Request) =>
  (text('com_id') === reception ? [] : builderTypes).map(({ id, name, isOn }) => ({
    announcement_type_id: id,
    type_name: name,
    sort_idx: id,
    source: 0,
    status: Number(isOn),
    status_name: isOn ? '啟用' : '停用',
  }))

const scheme = 'CommunityUser'

export default {
  title: '建商公告',
  files: { '/builder/warranty.pdf': pdf('保固範圍', ['結構：十五年', '防水：三年', '固定建材與設備：一年']) },
  routes: {
    construction: [
      {
        method: 'GET',
        path: '/User/GetConstructionAnnouncementTypeByUser',
        scheme,
        query: { com_id: 'text' },
        answer: types,
      },
      {
        method: 'GET',
        path: '/User/GetConstructionAnnouncementListByUser',
        scheme,
        query: { ComId: 'text', AnnTypeId: 'id?', Offset: 'number', MaxCount: 'number' },
        answer: list,
      },
      {
        method: 'GET',
        path: '/User/GetConstructionAnnouncementDataByApp',
        scheme,
        query: { com_id: 'text?', ann_id: 'id' },
        answer: detail,
      },
      {
        method: 'GET',
        path: '/User/GetFirstComByDeviceCode',
        scheme,
        query: { ann_id: 'id' },
        answer: (request) => find(request).community,
      },
      {
        method: 'PUT',
        path: '/User/InsertAnnouncementReadByAll',
        scheme,
        query: { com_id: 'text' },
        answer: (request) => markRead(readable(request, request.text('com_id')), request.device.households),
      },
    ],
  },
  actions: {
    postBuilderAnnouncement: {
      title: '禾森建設在青禾居發布公告',
      inputs: { title: { label: '標題', initial: '地下室排水溝保固修繕' } },
      run({ world, pushes, text }) {
        const announcements = builderAnnouncementsIn(world)
        // The list starts with 13 seeds and 105 club events, so the first posted id is 7101 + 118
        // = 7219. Ids stay unique as long as entries are only added.
        const id = 7101 + announcements.length
        const html = '<p>詳細時間將由售後服務人員與您聯繫。</p>'
        // Position 1 is right behind the pinned first announcement. As nothing sorts later, this
        // place makes the new one appear above the older ones.
        announcements.splice(1, 0, {
          id,
          community: qinghe,
          type: 1,
          time: Date.now(),
          title: text('title'),
          html,
          unreadFor: householdsIn(world, qinghe),
        })
        // Household 307 gets the notification, while unreadFor above is filled for the whole
        // community.
        notifyHousehold({ world, pushes }, 307, { message: text('title'), FeatureName: 'ConstructionAnn', Id: id })
        return '已經通知 C 棟 3 樓之 7。'
      },
    },
  },
  samples: [
    { title: '建商公佈欄', address: `/constructionAnnouncement/announcementList/${qinghe}`, as: 'yijun' },
    { title: '建商公佈欄，沒有分類', address: `/constructionAnnouncement/announcementList/${reception}`, as: 'xiulan' },
    { title: '建商公告內容', address: `/constructionAnnouncement/announcementDetail/7101/${qinghe}`, as: 'yijun' },
    {
      title: '已下架的建商公告',
      address: '/constructionAnnouncement/announcementDetail/7103',
      as: 'yijun',
      leavesPage: true,
    },
  ],
} satisfies Area
