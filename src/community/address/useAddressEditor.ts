/*
 * Runs the form that adds, edits or deletes an address. `reset` has to be called whenever the
 * editor opens: it fills `form` from the address or a kept draft and remembers the starting values
 * in `opened`. `save` validates, then edits the saved address after merging it with the server's
 * present one, registers a new one, or sends nothing for a guest. These paths, and a deletion, end
 * in `finish`, which drops the draft and calls `onDone` before `close`. `save` and `remove` share
 * one `busy`, and `confirmClose` does nothing while it is set.
 */
import { computed, ref, watch } from 'vue'
import { accountEditRegisterAddress, accountGetUserAddress, accountRegisterAddress } from '@/backend/endpoints/account'
import { listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import type { SavedAddress } from '@/backend/store/session'
import { writeOnce } from '@/backend/writeOnce'
import { $alert, $confirm, $disconnectionShowToast, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { emptyAddress, findAddressError, isAddressChanged, type AddressField, type AddressForm } from './addressRules'
import { confirmDiscard } from './confirmDiscard'
import { t } from './texts'

export interface AddressEditorProps {
  /** The address to edit; none adds a new one. */
  addressData?: SavedAddress | AddressForm
  /** For a guest's service address: nothing is sent, and `submitAddress` hands over the form. */
  isGuest?: boolean
  /** The service that the guest orders, for the analytics screen name. */
  serviceInfo?: { serviceId: string | number; serviceTitle: string }
}

/** The fields as a person changes them: a city brings its own areas and postal codes. */
const entriesOf = ({ Name, Phone, City, Area, PostNumber, Address, IsDefault }: AddressForm) => ({
  Name,
  Phone,
  region: { City, Area, PostNumber },
  Address,
  IsDefault,
})

interface Callbacks {
  close: () => void
  /** The address was saved or deleted, or a guest has filled it in. */
  onDone: (form: AddressForm) => void
}

export function useAddressEditor(props: AddressEditorProps, { close, onDone }: Callbacks) {
  const store = useAppStore()
  const form = ref({ ...emptyAddress })
  /** The form as it was when the editor opened. */
  let opened = form.value
  const warnings = ref<Partial<Record<AddressField, string>>>({})
  const savedCount = computed(() => store.addressInfo?.length ?? 0)
  // Undefined for a guest even if the address has an `Id`, so a guest's `save` doesn't edit the
  // address book.
  const saved = computed(() =>
    !props.isGuest && props.addressData && 'Id' in props.addressData ? props.addressData : undefined,
  )
  const isDefault = computed(() => saved.value?.IsDefault === 1)
  const hasDefaultSwitch = computed(() => !props.isGuest && savedCount.value > 0)

  /** The buttons still take taps while the editor slides away. */
  let isFinished = false
  let forgetDraft = () => {}

  /** Fills the form, also with what was typed when a tapped push or an expired session has closed the editor. */
  function reset() {
    isFinished = false
    const { addressData, isGuest } = props
    // The key contains the whole address, so a draft typed over an older state of it isn't put
    // into a newer one.
    const subject = addressData ? JSON.stringify(addressData) : isGuest ? 'guest' : 'new'
    const isFirst = !isGuest && savedCount.value === 0
    const start = { ...(addressData ?? { ...emptyAddress, IsDefault: isFirst ? 1 : 0 }) } as const
    // `form` and `opened` must be separate copies: with one object, typing would change both and
    // no edit could be told from the start.
    const { state, forget } = keepDraft(`address/${subject}`, () => ({ form: { ...start }, opened: { ...start } }))
    form.value = state.form
    opened = state.opened
    forgetDraft = forget
  }
  watch(form, () => (warnings.value = {}), { deep: true })

  function finish(message?: string) {
    isFinished = true
    forgetDraft()
    if (message) $showToast(message)
    onDone({ ...form.value })
    close()
  }

  const isInBook = async (matches: (entry: SavedAddress) => boolean) =>
    listFrom(await accountGetUserAddress()).some(matches)

  // The key holds the form's content, so another address counts as another write. The last
  // function looks in the server's list for an entry with the same values, `IsDefault` included.
  const add = writeOnce(
    () => `new address ${JSON.stringify(form.value)}`,
    () => accountRegisterAddress(form.value),
    () => isInBook((entry) => !isAddressChanged(form.value, entry)),
  )
  const change = (address: SavedAddress) => accountEditRegisterAddress(address)
  // Deleting is an edit that sets `IsDefault` to -1. It has worked when the `Id` is no longer in
  // the server's list.
  const takeOut = writeOnce(
    ({ Id }) => `removed address ${Id}`,
    (address: SavedAddress) => change({ ...address, IsDefault: -1 }),
    async ({ Id }) => !(await isInBook((entry) => String(entry.Id) === String(Id))),
  )

  const { withChanges } = useAgreement<ReturnType<typeof entriesOf>>({
    async read() {
      const addresses = listFrom(await accountGetUserAddress())
      const now = addresses.find(({ Id }) => String(Id) === String(saved.value?.Id))
      if (now) return entriesOf(now)
      // No toast, as the returned text tells the member why the editor closes.
      finish()
      return t('ProfileAddressEdit.Gone')
    },
    facts: ({ Name, Phone, region, Address, IsDefault }) => [
      { label: t('ProfileAddressEdit.Name'), value: Name },
      { label: t('ProfileAddressEdit.Phone'), value: Phone },
      { label: t('ProfileAddressEdit.City'), value: `${region.PostNumber} ${region.City}${region.Area}` },
      { label: t('ProfileAddressEdit.Address'), value: Address },
      { label: t('ProfileAddressEdit.DefaultBtn'), value: t(IsDefault === 1 ? 'General.Yes' : 'General.No') },
    ],
  })

  const showUpdateFailure = () => $showToast(t('ProfileAddressEdit.UpdateFail'))

  const { run: save, busy } = useAction(
    async () => {
      if (isFinished) return
      const error = findAddressError(form.value)
      if (error) {
        const message = t(`ProfileAddressEdit.${error.message}`)
        warnings.value = { [error.field]: message }
        return () => $showToast(message)
      }
      if (saved.value) {
        // If only the name was edited here and another phone has changed the street, the result
        // has the new name and the new street. Comparing with `opened` shows which values the
        // member has changed.
        const { region, ...entries } = await withChanges(entriesOf(opened), entriesOf(form.value))
        // `saved` supplies the `Id`. The agreed values go over it, with `region` spread back into
        // its three fields.
        await whileWaiting(change({ ...saved.value, ...entries, ...region }))
        return () => finish(t('ProfileAddressEdit.UpdateSuccess'))
      }
      if (!props.isGuest) await add()
      return finish
    },
    {
      errors: {
        default: (_, retry) => (saved.value ? showUpdateFailure() : $errorAlert(retry)),
      },
    },
  )

  const { run: remove } = useAction(
    async (address: SavedAddress) => {
      // With two saved addresses the default one stays; as the only one, it may go.
      if (isDefault.value && savedCount.value > 1) return () => $showToast(t('ProfileAddressEdit.DeleteDisable'))
      await takeOut(address)
      return () => finish(t('ProfileAddressEdit.DeleteSuccess'))
    },
    { busy, errors: { default: () => $showToast(t('ProfileAddressEdit.DeleteFail')) } },
  )

  // Takes the address as an argument instead of reading `form`, so unsaved edits aren't sent along
  // with the deletion.
  async function confirmDelete(address: SavedAddress) {
    if (!store.onLineType) return $disconnectionShowToast()
    const question = { confirmText: t('ProfileAddressEdit.DeleteAddress'), isDestructive: true }
    if (await $confirm(question)) await remove(address)
  }

  function discard() {
    forgetDraft()
    close()
  }

  async function confirmClose() {
    const { addressData, isGuest } = props
    if (busy.value) return
    if (isGuest && !addressData) return close() // nobody is asked, so the input stays
    // For a new address the preset `IsDefault` of 1 is no change, so an untouched first address
    // closes without a question.
    if (!isAddressChanged(form.value, addressData)) return discard()
    if (!addressData) return (await confirmDiscard()) && discard()
    const question = {
      confirmText: t('ProfileAddressEdit.UpdateAlert'),
      confirmButton: t('General.Yes'),
      cancelButton: t('General.No'),
      cancelActs: true,
    }
    const wantsToSave = await $confirm(question)
    // Only a real false discards the edits. An answer that is neither yes nor no leaves the editor
    // open.
    if (wantsToSave) await save()
    else if (wantsToSave === false) discard()
  }

  // The saved default can't be switched off here; the form keeps its 1.
  function setDefault(isOn: boolean) {
    if (isDefault.value) $alert(t('ProfileAddressEdit.DefaultAlert'))
    else form.value.IsDefault = isOn ? 1 : 0
  }

  return {
    form,
    warnings,
    busy,
    saved,
    isDefault,
    hasDefaultSwitch,
    reset,
    save,
    confirmDelete,
    confirmClose,
    setDefault,
  }
}
