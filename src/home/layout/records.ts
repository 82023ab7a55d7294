import type { InjectionKey, Ref } from 'vue'
import { isPlainObject, listOf, recordsOf, type SentList } from '@/base/data'
import { parseRecord } from '@/base/storage'
import type { MemberComponent } from '@/backend/serverDriven'
import { toggleReaction } from '@/navigation/links/reactions'

/** True while the stored copy of the layout shows, whose sections send no requests. */
export const cacheModeKey: InjectionKey<Readonly<Ref<boolean>>> = Symbol('cacheMode')

export const styleWordOf = ({ Style }: MemberComponent) =>
  typeof Style?.Name === 'string' ? Style.Name.split(' ', 1).join('') : ''

export const itemsOf = (record: MemberComponent) => listOf(record.SubComponents)

export const linksOf = (record: MemberComponent) => recordsOf(record.Operations)

export const pictureOf = (record?: MemberComponent) => record?.Medias?.[0]?.Path ?? ''

/** True when the items have loaded and there are none. */
export const isEmpty = (record: MemberComponent) => Boolean(record.SubComponents) && !itemsOf(record).length

/** The records in a `Description`, which holds them as JSON text or as objects. Unreadable ones are skipped. */
export const describedIn = <T extends object>(description: SentList<string | object>) =>
  listOf(description)
    .map((entry) => (typeof entry === 'string' ? parseRecord(entry) : entry))
    .filter(isPlainObject) as T[]

/** Carries out a tap on a record. */
export const openRecord = (record?: MemberComponent) =>
  record?.Reaction && toggleReaction(record.Reaction, { trusted: true })

/** The items, or `count` empty places for placeholders while there are none. */
export const orPlaceholders = (items: MemberComponent[], count: number): (MemberComponent | undefined)[] =>
  items.length ? items : Array.from({ length: count }, () => undefined)
