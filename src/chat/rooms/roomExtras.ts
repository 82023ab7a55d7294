import { parseRecord } from '@/base/storage'
import type { ChatRoomRecord } from '@/backend/endpoints/chatRooms'
import { useAppStore } from '@/backend/store/appStore'

interface RoomExtras {
  /** The room's type. */
  Service?: string
  ServiceTitle?: string
  AvatarUrl?: string | null
}

/** `isConsultation` is false for a type that this version of the app can't open. */
export function extrasOf({ Extras }: Pick<ChatRoomRecord, 'Extras'>) {
  const extras = parseRecord<RoomExtras>(Extras) ?? {}
  return { ...extras, isConsultation: useAppStore().chatWorkType.includes(extras.Service ?? '') }
}
