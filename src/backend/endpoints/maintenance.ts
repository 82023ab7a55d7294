import { maintenanceRequest } from '../hosts'

export interface MaintenanceMessage {
  /** There is one message per topic; "System" has priority. */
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
