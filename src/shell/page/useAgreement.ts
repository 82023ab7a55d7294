import { $priceFormat as priceFormat } from '@/base/formats'
import { t } from '@/i18n/messages'
import { $confirm, alertAndWait } from '../dialogs/dialogs'
import { NotSent } from '../dialogs/outcomes'
import { whileWaiting } from '../dialogs/whileWaiting'
import { usePageEvents } from './usePageEvents'

/** What a person decides by, in the words of the screen: the total, the time of a visit. */
export interface Fact {
  label: string
  value?: string
}

export const amountFact = (label: string, amount: number): Fact => ({
  label,
  value: `$${priceFormat(amount)}`,
})

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

const valuesOf = (facts: Fact[], label: string) => facts.flatMap((fact) => (fact.label === label && fact.value) || [])
const textOf = (values: string[]) => values.join(t('General.ListSeparator')) || '-'

/** A host may list the same items in another order. */
const changesIn = (before: Fact[], after: Fact[], kind: 'Changed' | 'Edited') =>
  [...new Set([...before, ...after].map(({ label }) => label))]
    .map((label) => ({ label, before: valuesOf(before, label), after: valuesOf(after, label) }))
    .filter(({ before, after }) => !isSame([...before].sort(), [...after].sort()))
    .map(({ label, before, after }) =>
      t(`General.${kind}Fact`, { Label: label, Before: textOf(before), After: textOf(after) }),
    )

/** For a change that needs no answer yet. */
export async function tellChanges(before: Fact[], after: Fact[]) {
  const changes = changesIn(before, after, 'Changed')
  if (changes.length) await alertAndWait({ alertTitle: t('General.ChangedTitle'), alertText: changes.join('\n\n') })
}

interface Options<T> {
  /**
   * Reads what the page shows from the host, and updates the page. If nothing is left to agree to, it resolves to the
   * sentence that says so.
   */
  read: (shown: T) => Promise<T | string>
  /** What the person decides by. For an editor, every field. */
  facts: (record: T) => Fact[]
}

/**
 * A price, a slot or a record can change on the host while somebody looks at it. Both functions are the last step before
 * the write: they read the host's present state, and ask if it isn't what was on the screen. Send what they resolve to.
 * They reject with `NotSent` if the person declines, or has left the page for another one.
 */
export function useAgreement<T extends object>({ read, facts }: Options<T>) {
  const { isInFront } = usePageEvents()

  async function readNow(shown: T) {
    const now = await whileWaiting(read(shown))
    if (typeof now === 'string') await alertAndWait({ alertTitle: t('General.ChangedTitle'), alertText: now })
    if (typeof now === 'string' || !isInFront.value) throw new NotSent()
    return now
  }

  async function ask(kind: 'Changed' | 'Edited', before: Fact[], after: Fact[]) {
    const changes = changesIn(before, after, kind)
    if (!changes.length) return false
    const confirmText = [...changes, t(`General.${kind}Question`)].join('\n\n')
    if (!(await $confirm({ confirmTitle: t('General.ChangedTitle'), confirmText }))) throw new NotSent()
    return true
  }

  /** `shown` is what was on the screen at the tap: let the button pass it. */
  async function stillAgreed(shown: T): Promise<T> {
    const now = await readNow(shown)
    return (await ask('Changed', facts(shown), facts(now))) ? stillAgreed(now) : now
  }

  /**
   * For an editor: the host's present record with what the user has changed since `opened`, a copy from the opening. Asks if
   * somebody else has changed the same field.
   */
  async function withChanges(opened: T, edited: T): Promise<T> {
    const now = await readNow(opened)
    const changed = (Object.keys(edited) as (keyof T)[]).filter((field) => !isSame(edited[field], opened[field]))
    const clashing = changed.filter((field) => !isSame(now[field], opened[field]))
    const take = (fields: (keyof T)[]) =>
      Object.assign({ ...now }, ...fields.map((field) => ({ [field]: edited[field] })))
    const merged = take(changed)
    return (await ask('Edited', facts(now), facts(take(clashing)))) ? withChanges(now, merged) : merged
  }

  return { stillAgreed, withChanges }
}
