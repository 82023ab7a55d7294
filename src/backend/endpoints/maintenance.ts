import { maintenanceRequest } from '../hosts'

export interface MaintenanceMessage {
  /** The list holds one message for each topic; "System" comes before all others. */
  topic: string
  title: string | null
  /** HTML */
  message: string | null
  startAtUtc?: string | null
  endAtUtc?: string | null
}

interface CurrentMessages {
  hasMessage: boolean
  mqMessages?: MaintenanceMessage[] | null
}

export const getProviderMessage = (query: { ComId?: string }) =>
  maintenanceRequest.app.get<CurrentMessages>('/api/Provider/DovrinApp/Message', query, { bare: true })
