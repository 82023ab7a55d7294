import { notPlayed, type Host } from '../endpoint.ts'

/** What builders tell and offer the residents of their communities. */
export const construction: Host = {
  base: '/api',
  patch: ['POST', 'DELETE'],
  routes: notPlayed(
    'CommunityUser',
    `GET /User/GetFirstComByDeviceCode
    GET /User/GetConstructionAnnouncementTypeByUser
    GET /User/GetConstructionAnnouncementListByUser
    GET /User/GetConstructionAnnouncementDataByApp
    PUT /User/InsertAnnouncementReadByAll`,
  ),
}
