import { apiRequest } from '../hosts'
import { url, type Id } from '../http'

const { member } = apiRequest

/** The builder features that send notices, by `construction_action_id`. */
export const ConstructionNoticeType = { Announcement: 1, Message: 2 } as const

/** The target of a builder's feature, which may need the member's consent first. */
export interface BuilderRedirect {
  ShowAuthorizationPage: boolean
  /** 1 and 4 outside the app, 2 in another app, 3 in the in-app browser */
  OpenMode: number
  RedirectUri: string
  PackageName: string
  UrlScheme: string
  DownloadPath: string
  ActionTitle: string
  ImageUri: string
  AuthorizationCompanyName: string
}

interface BuilderAction {
  ConstructionMainId: Id
  ConstructionActionModelId: Id
}

export const constructionActionRedirect = (action: BuilderAction) =>
  member.get<BuilderRedirect>(
    url`/v3.12/Construction/${action.ConstructionMainId}/Action/${action.ConstructionActionModelId}/Redirect`,
    action,
  )
/** Returns a signed-in URL; append "&Redirect=" and the page to open. */
export const constructionAuthorizationRedirect = (constructionId: Id, UId: string) =>
  member.get<string>(url`/v4/Construction/${constructionId}/Authorization/Redirect`, { UId })
/** Registers the member in the builder's senior club. */
export const postConstructionCheckIn = (constructionId: Id, Phone: string, UID: string) =>
  member.post<{ Name: string; ComId: string; TabletId: Id; TabletNote: string }>(
    url`/v4/Construction/${constructionId}/CheckIn`,
    { Phone, UID },
  )
/** The household's points in the builder's senior club. */
export const constructionPoints = (constructionId: Id, TabletId: Id) =>
  member.get<{ Points: number }>(url`/v4/Construction/${constructionId}/Points`, { TabletId })
