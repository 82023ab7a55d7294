/*
 * Decides whether the profile or the account still lacks details, and formats the version label.
 */
import type { PersonalInfo } from '@/backend/session/membership'

const unsetBirthday = '0001-01-01 00:00:00'

/**
 * Missing info counts as incomplete, and so does the placeholder birthday, which would otherwise
 * pass as a filled field.
 */
export const isProfileIncomplete = (info?: PersonalInfo | null) =>
  !(info?.IsReceivedGift && info.Name && info.Birthday && info.Birthday !== unsetBirthday && info.Gender)

/** `MailNotify` stays null until the e-mail address is verified. */
export const isAccountIncomplete = (info: PersonalInfo | null, isGuestMember: boolean) =>
  !info?.Email || typeof info.MailNotify !== 'boolean' || isGuestMember

const modeMarks: Partial<Record<string, string>> = { local: '【dev】', staging: '【staging】' }

/**
 * Version 4.20.2 without a release date in mode `staging` gives V4.20.2【staging】.
 */
export const semanticVersioning = (version: string, releaseDate: string, mode: string) =>
  `V${version}${releaseDate}${modeMarks[mode] ?? ''}`
