/*
 * Runs the form that adds a member card or changes the number and name of an existing one. The
 * code comes from typing or from the scanner, and `confirmEdit` cleans and checks it before `add`
 * or `update` sends anything. Both write the name to the phone and the number to the back end,
 * then return a follow-up function for messages and `onFinish`. An edit covers every copy of the
 * card that the household shares.
 */
import { onMounted, onScopeDispose, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { cardGetCardList, customCard, type CardKey } from '@/backend/cache/memberCards'
import {
  cardInsertFamilyCard,
  cardUpdateFamilyCard,
  type CardTemplate,
  type FamilyCard,
} from '@/backend/endpoints/cards'
import { LostWrite } from '@/backend/http'
import { notStored, writeOnce } from '@/backend/writeOnce'
import type { ScannedCode } from '@/device/camera/scanner'
import { succeeded } from '@/device/platform'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { reloadPages } from '@/shell/page/useLoad'
import { cleanCode, codeTypes, isPersonal, isValidCode, type CardEntry } from '../cardRules'
import { postalName, writeDisplayName } from '../localCards'
import { t } from '../texts'
import { sendEach } from './sendEach'

export interface CardFormProps {
  template: CardTemplate
  /** The card to change. Without it the form adds one. */
  edited?: CardEntry
  /** The member's cards, which a new one must not repeat. */
  cards?: FamilyCard[]
  /**
   * Gets the key with the number as it was saved, which can differ from the one first typed.
   */
  onFinish: (saved: CardKey) => Promise<void>
}

const scannerDelay = 500

async function askIfStoreName(name: string) {
  const question = {
    confirmTitle: t('MemberCardEdit.AddCardWithDisplayNameTitle'),
    confirmText: t('MemberCardEdit.AddCardWithDisplayNameText', { name }),
    confirmButton: t('MemberCardEdit.AddCardWithDisplayNameConfirm'),
    cancelButton: t('MemberCardEdit.AddCardWithDisplayNameCancel'),
  }
  if (await $confirm(question)) void $firebaseLogEvent('行動卡夾_其他店家', name)
  // The toast appears whichever button was chosen; the answer only decides whether the name is
  // logged.
  $showToast(t('MemberCardEdit.AddCardWithDisplayNameFeedback'))
}

/**
 * A copy that a household shares doesn't count: the member may still add the same number as a
 * personal card.
 */
const hasCard = (cards: FamilyCard[], { card_id, member_code }: CardKey) =>
  cards.some((card) => card.card_id === card_id && card.member_code === member_code && isPersonal(card))

async function loadCards() {
  const cards = await cardGetCardList()
  // A failed load must not pass for an empty wallet, or `isInWallet` would report a stored card as
  // missing.
  if (!cards) throw new Error('The cards could not be loaded')
  return cards
}

const isInWallet = async (card: CardKey) => hasCard(await loadCards(), card)

export function useCardForm(props: CardFormProps) {
  const {
    template: { card_id, card_name },
    edited,
  } = props
  const code = ref(edited?.member_code ?? '')
  let code_type = codeTypes.barcode
  const defaultName = edited?.displayName ?? t('MemberCardEdit.DefaultName', { owner: postalName(), store: card_name })
  const displayName = ref(defaultName)
  const isScanning = ref(false)

  let timer: ReturnType<typeof setTimeout> | undefined
  // Without this the scanner could still be opened after the form is gone.
  onScopeDispose(() => clearTimeout(timer))
  onMounted(() => {
    if (edited) return
    void $firebaseSetCurrentScreen('card_Add')
    // The scanner opens by itself only for a new card, and only if the field is still empty after
    // half a second.
    timer = setTimeout(() => (isScanning.value = !code.value), scannerDelay)
  })

  function scanComplete({ text, format }: ScannedCode) {
    code.value = text
    code_type = format === 'qr_code' ? codeTypes.qrCode : codeTypes.barcode
    isScanning.value = false
  }

  // `isInWallet` loads the cards afresh, because `props.cards` dates from before the request and
  // couldn't show whether the card has been stored.
  const insert = writeOnce(
    notStored,
    (card: CardKey) =>
      cardInsertFamilyCard({ ...card, customize_name: postalName(), code_type, personal: 1, tablet_id: '' }),
    isInWallet,
  )

  async function add(card: CardKey, name: string) {
    // The name is written first, so it is there once the card is. If the insert then fails, the
    // leftover row does no harm: the next write for this number replaces it.
    await succeeded(writeDisplayName(card, name))
    await insert(card)
    void $firebaseLogEvent('行動卡夾', `新增卡片_新增成功_${card_id}`)
    // Returned rather than run here, so that the waiting state around `add` ends before the
    // question about the store name appears.
    return async () => {
      if (card_id === customCard && name) await askIfStoreName(name)
      await props.onFinish(card)
    }
  }

  /** The edited card's copies, which the household may have changed. */
  let copies = edited?.cardList ?? []
  const { withChanges } = useAgreement<Pick<CardKey, 'member_code'>>({
    async read() {
      const cards = await loadCards()
      // Copies are matched by their own id, since the number may have been changed elsewhere in
      // the meantime.
      copies = cards.filter((card) => edited?.cardList.some((copy) => copy.family_card_id === card.family_card_id))
      const [copy] = copies
      // A copy with a different number is preferred, so that a change made by the household comes
      // to light even if only one copy has it. Otherwise the first copy speaks for all.
      if (copy) return copies.find(({ member_code }) => member_code !== edited?.member_code) ?? copy
      reloadPages()
      return t('MemberCardEdit.Removed')
    },
    facts: ({ member_code }) => [{ label: t('MemberCardEdit.MemberCodeTitle'), value: member_code }],
  })

  async function update({ member_code: formerCode }: CardEntry, name: string) {
    // This comes before the sending because `read` above replaces `copies`, which the requests
    // below go through.
    const { member_code } = await withChanges({ member_code: formerCode }, { member_code: code.value })
    const card = { card_id, member_code }
    // Only the number changes; each copy sends back its own name, code type and personal mark.
    const errors = await sendEach(copies, ({ family_card_id: id, customize_name, code_type, personal }) =>
      cardUpdateFamilyCard({ ...card, id, customize_name, code_type, personal }),
    )
    // With a lost response it is unknown whether that copy was changed, so the outcome is left to
    // the error handling and the name isn't moved.
    const lost = errors.find((error) => error instanceof LostWrite)
    if (lost) throw lost
    // One refusal among three copies still counts as changed: the name moves to the new number,
    // and the form finishes after the toast. If all three are refused, only the toast appears.
    const isChanged = errors.length < copies.length
    if (isChanged) await succeeded(writeDisplayName(card, name, formerCode))
    return () => {
      if (errors.length) $showToast(t('MemberCardEdit.EditSomeFail'))
      return isChanged && props.onFinish(card)
    }
  }

  function refusalOf(member_code: string) {
    // An empty code is caught first, as `isValidCode` would reject it too, with a less fitting
    // message.
    if (!member_code) return t('MemberCardEdit.NoMemberCodeAlert')
    if (!isValidCode(member_code))
      return {
        alertTitle: t('MemberCardEdit.InValidMemberCodeTitle'),
        alertText: t('MemberCardEdit.InValidMemberCodeText'),
      }
    // Without `cards` the check for duplicates is skipped.
    return props.cards && hasCard(props.cards, { card_id, member_code })
      ? t('MemberCardEdit.SameMemberCodeAlert')
      : undefined
  }

  const { run: confirmEdit, busy } = useAction(
    async () => {
      // The cleaned code goes back into the field, so the checks, the request and the screen
      // agree: '2900 1122' becomes '29001122'.
      code.value = cleanCode(code.value)
      const refusal = refusalOf(code.value)
      if (refusal) return () => $alert(refusal)
      const name = displayName.value.trim()
      // `update` isn't wrapped, because `sendEach` shows the waiting state itself.
      return edited ? update(edited, name) : whileWaiting(add({ card_id, member_code: code.value }, name))
    },
    { errors: { default: () => $showToast(t('MemberCardEdit.AddFail')) } },
  )

  return { code, displayName, defaultName, isScanning, busy, scanComplete, confirmEdit }
}
