/*
 * Turns a member's gender and birthday into display texts and opens the device's pickers to choose
 * new ones. The `genders` table connects the stored values with their text keys, and the type, the
 * check, the text and the picker's items all derive from it, so they stay in step.
 */
import { formatDate, timeOf } from '@/base/dates'
import { pickDate, pickFromList } from '@/device/dialogs/pickers'
import { t } from '../texts'

const genders = { male: 'General.Male', female: 'General.Female', other: 'General.Other' } as const
export type Gender = keyof typeof genders

export const isGender = (value: unknown): value is Gender => typeof value === 'string' && value in genders

export const genderText = (gender?: Gender) => (gender ? t(genders[gender]) : '')

/**
 * The format is itself a translated text, so it follows the app's language; without a birthday the
 * result is empty.
 */
export const birthdayText = (birthday?: Date) => (birthday ? formatDate(birthday, t('MemberSignUp.DateFormat')) : '')

/** Opens the picker at the current value; undefined if it is cancelled. */
export const pickBirthday = async (birthday = new Date(timeOf('1980/01/01'))) =>
  (await pickDate({
    mode: 'date',
    date: birthday,
    max: new Date(),
    title: t('MemberSignUp.Birthday'),
    done: t('General.Finish'),
  })) ?? undefined

/**
 * Starts at 'male' when no gender is given, which merely preselects it.
 */
export async function pickGender(gender: Gender = 'male') {
  const picked = await pickFromList({
    title: t('ProfileEdit.SexSelectTitle'),
    items: Object.entries(genders).map(([value, text]) => ({ value, text: t(text) })),
    selected: gender,
    done: t('General.Choose'),
  })
  // Lets through only values from the table, so a cancelled picker gives undefined and the caller
  // can keep the old gender.
  return isGender(picked) ? picked : undefined
}
