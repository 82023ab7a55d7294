/*
 * Turns a vote's `View` text into the rows of a contact form and the filled rows back into the
 * request's contact fields. contactRows creates the rows, prefilled from a profile where there is
 * one; the form then changes their `text` in place. rowError judges one row at a time, and
 * contactOf collects the texts for sending without validating them.
 */
import { recordsOf } from '@/base/data'
import { $validateEmail } from '@/base/validators'
import type { VotingRecordRequest } from '@/backend/endpoints/votes'
import { t } from '../texts'
import { parseList } from '../voteRecords'

export type Contact = Pick<VotingRecordRequest, 'Name' | 'Phone' | 'Email' | 'Expansion'>
type Profile = Partial<Record<'Name' | 'PhoneAccount' | 'Email', string | null>>

export interface ContactRow {
  kind: 'Name' | 'Phone' | 'Email' | 'other'
  label: string
  placeholder: string
  text: string
  warning: string
}

export const noContact: Contact = { Name: '', Phone: '', Email: '', Expansion: '' }

/**
 * `number` completes the text keys for label and placeholder, and `prefill` is the profile key,
 * which differs from `kind` for the phone.
 */
const namedFields = [
  { kind: 'Name', number: 1, prefill: 'Name' },
  { kind: 'Phone', number: 2, prefill: 'PhoneAccount' },
  { kind: 'Email', number: 3, prefill: 'Email' },
] as const

/** The fields that a vote's `View` asks for. Its entries are field names, or JSON lists of free fields. */
export const contactRows = (view: string | null, profile?: Profile | null) =>
  parseList(view).flatMap((entry): ContactRow[] => {
    const field = namedFields.find(({ kind }) => kind === entry)
    if (field) {
      const { kind, number, prefill } = field
      const label = t(`VoteMemberInfo.Option${number}`)
      const placeholder = t(`VoteMemberInfo.PlaceHolder${number}`)
      return [{ kind, label, placeholder, text: profile?.[prefill] ?? '', warning: '' }]
    }
    // An entry that is no known field name is parsed again as a JSON list. A plain word such as
    // 'Fax' is no list, so it yields no row.
    return recordsOf(parseList(String(entry)) as { Other?: unknown }[]).flatMap(({ Other: label }) =>
      typeof label === 'string'
        ? [{ kind: 'other', label, placeholder: t('VoteMemberInfo.PlaceHolder4') + label, text: '', warning: '' }]
        : [],
    )
  })

/**
 * The lengths are minimums: '0912345678' passes with 10 characters, '091234567' fails with 9,
 * while '022255008' passes with 9.
 */
const isPhone = (text: string) => text.startsWith('0') && text.length >= (text.startsWith('09') ? 10 : 9)

/** The row's error message; empty if it is valid. */
export function rowError({ kind, label, text }: Pick<ContactRow, 'kind' | 'label' | 'text'>) {
  switch (kind) {
    case 'Name':
      return text ? '' : t('VoteMemberInfo.Alert1')
    case 'Phone':
      return isPhone(text) ? '' : t(text ? 'VoteMemberInfo.Alert3' : 'VoteMemberInfo.Alert2')
    case 'Email':
      return $validateEmail(text) ? '' : t(text ? 'VoteMemberInfo.Alert5' : 'VoteMemberInfo.Alert4')
    case 'other':
      return text ? '' : label + t('VoteMemberInfo.Alert6')
  }
}

/**
 * Free answers travel without their labels, so their position alone ties them to the fields:
 * '["B2-17","3"]'.
 */
export function contactOf(rows: ContactRow[]): Contact {
  const textsOf = (wanted: ContactRow['kind']) => rows.filter(({ kind }) => kind === wanted).map(({ text }) => text)
  return {
    Name: textsOf('Name')[0] ?? '',
    Phone: textsOf('Phone')[0] ?? '',
    Email: textsOf('Email')[0] ?? '',
    Expansion: JSON.stringify(textsOf('other')),
  }
}
