import { $priceFormat as priceFormat } from '@/base/formats'
import { t } from '@/i18n/messages'
import { $confirm } from './dialogs'

/** What a person decides by, in the words of the screen: such as the total, or the time of a visit. */
export interface Fact {
  label: string
  value?: string
}

export const amountFact = (label: string, amount: number): Fact => ({ label, value: `$${priceFormat(amount)}` })

const valueOf = (facts: Fact[], label: string) =>
  facts.flatMap((fact) => (fact.label === label && fact.value) || []).join(t('General.ListSeparator'))

function changesBetween(seen: Fact[], now: Fact[]) {
  const labels = new Set([...seen, ...now].map(({ label }) => label))
  return [...labels].flatMap((Label) => {
    const [Before, Now] = [valueOf(seen, Label) || '-', valueOf(now, Label) || '-']
    return Before === Now ? [] : t('General.ChangedFact', { Label, Before, Now })
  })
}

/**
 * The last step before a write that costs money or changes a shared record. `seen` are the facts as they stood on the
 * screen at the tap: take them before the first `await`. `readAnew` reads them from the host, and resolves to null if
 * nothing is left to agree to. Whatever has changed meanwhile is shown with both values. Resolves to whether to go on.
 */
export async function stillAgreed(seen: Fact[], readAnew: () => Promise<Fact[] | null>): Promise<boolean> {
  const now = await readAnew()
  if (!now) return false
  const changes = changesBetween(seen, now)
  if (!changes.length) return true
  const question = {
    confirmTitle: t('General.ChangedTitle'),
    confirmText: [...changes, t('General.ChangedQuestion')].join('\n\n'),
  }
  return (await $confirm(question)) && stillAgreed(now, readAnew)
}
