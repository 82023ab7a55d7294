import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep, listOf, recordsOf, type SentList } from '@/base/data'
import { parseRecord, storePlain } from '@/base/storage'
import {
  communityMainServiceCommunityServices,
  type ImportedService,
  type ResidentService,
  type ServiceBadge,
  type UnimportedService,
} from '@/backend/endpoints/communities'
import { userGetActionByCom } from '@/backend/endpoints/constructionArea'
import { ApiFailure, dataOf, listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import {
  CommunityMainServiceType,
  CommunityToolId,
  getCommunityToolInfo,
  type CommunityTool,
} from '../frame/toolCatalogue'
import { toolIcons } from '../frame/toolIcons'
import { t } from './texts'

const { GENERAL } = CommunityMainServiceType

export type Tool = ImportedService & Partial<CommunityTool> & { Badge: ServiceBadge | null }
export type UnimportedTool = UnimportedService & CommunityTool

export const nameOf = ({ i18nKey }: Partial<CommunityTool>) =>
  i18nKey ? t(`CommunityMain.ServiceName.${i18nKey}`) : ''
export const iconOf = ({ iconName }: Partial<CommunityTool>) => iconName && toolIcons[iconName]

/** A built-in tool shows the catalogue's name and icon. Without them, its tile would be empty. */
function builtInTool(id: number) {
  const entry = getCommunityToolInfo(GENERAL, id)
  return entry?.i18nKey || entry?.iconName ? entry : undefined
}

/** The tiles in pages of six. Built-in tools get their badges; those that this version doesn't know are left out. */
export function toolPages(services: ImportedService[], badges: ServiceBadge[]) {
  const tools = services.flatMap((service): Tool[] => {
    if (service.CommunityMainServiceType !== GENERAL) {
      const entry = getCommunityToolInfo(service.CommunityMainServiceType, service.Id)
      const isNamed = service.Name || service.IconUrl || entry
      return isNamed ? [{ ...service, ...entry, Badge: null }] : []
    }
    const entry = builtInTool(service.Id)
    const Badge = badges.find(({ Id }) => String(Id) === String(service.Id)) ?? null
    return entry ? [{ ...service, ...entry, Badge }] : []
  })
  return Array.from({ length: Math.ceil(tools.length / 6) }, (_, page) => tools.slice(page * 6, page * 6 + 6))
}

const knownTools = (services: SentList<UnimportedService>) =>
  listOf(services).flatMap((service): UnimportedTool[] => {
    const entry = builtInTool(service.CommunityMainPluginTypeId)
    return entry ? [{ ...service, ...entry }] : []
  })

/** Without a community, every tool is among the unimported ones. */
export async function requestServices(ComId?: string) {
  try {
    const answer = dataOf(await communityMainServiceCommunityServices(ComId ? { ComId } : {}))
    return {
      imported: listOf(answer.ImportedServices),
      unimported: knownTools(answer.UnimportedServices),
      resident: listOf(answer.ImportedResidentServices),
    }
  } catch (error) {
    const label = error instanceof ApiFailure ? error.status : error instanceof Error ? error.message : ''
    if (useAppStore().onLineType) void $firebaseLogEvent('communityMain_ApiError', label)
    throw error
  }
}

const builderArea: ImportedService = {
  Id: CommunityToolId.builderArea,
  CommunityMainServiceType: GENERAL,
  Name: '',
  IconUrl: '',
  AdUrl: '',
}

const longestWait = 2000

/** Also asks which communities have a builder. That is another company's host, so the services don't wait long for it. */
export async function requestServicesAndBuilders(comId: string) {
  const builders = userGetActionByCom()
    .then((answer) => (useAppStore().constructionList = listFrom(answer)))
    .catch(() => undefined)
  const services = await requestServices(comId)
  await Promise.race([builders, $sleep(longestWait)])
  return services
}

/** The builder area leads the services of a community that has a builder. */
export const withBuilder = (services: ImportedService[], comId?: string) =>
  useAppStore().constructionList.some(({ com_id }) => String(com_id) === comId) ? [builderArea, ...services] : services

/** The default community's page as it was last shown, so that it can be painted before any request. */
interface LocalCopy {
  comId: string
  importedServiceGroupList: Tool[][]
  unimportedServices: UnimportedTool[]
  /** Missing in older copies. */
  residentServices?: ResidentService[]
}

const copyKey = 'defaultCommunityService'

export const storeLocalCopy = (copy: LocalCopy) => storePlain(copyKey, copy)

export function readLocalCopy(comId: string | undefined) {
  const copy = parseRecord<LocalCopy>(localStorage.getItem(copyKey))
  if (!copy || copy.comId !== comId) return null
  if (!Array.isArray(copy.importedServiceGroupList) || !Array.isArray(copy.unimportedServices)) return null
  const imported = listOf(copy.importedServiceGroupList.flat())
  return {
    imported,
    badges: imported.flatMap(({ Badge }) => Badge ?? []),
    unimported: knownTools(copy.unimportedServices),
    resident: recordsOf(copy.residentServices),
  }
}
