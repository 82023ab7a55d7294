/*
 * Runs the form page of one way of receiving invoices: it loads the settings, fills the form once,
 * and saves or clears the way. Three states are kept apart: `settings` is the latest reading,
 * `opened` is what the form started from, and `form` is what the member edits. Saving goes from
 * submitData through the checks to `save`, which settles changes made elsewhere, sends the form
 * and refreshes the store. Clearing checks the default rule before the question and again on fresh
 * settings.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { invoiceList } from '@/backend/endpoints/invoices'
import { useAppStore } from '@/backend/store/appStore'
import type { InvoiceSettings } from '@/backend/store/session'
import { writeOnce } from '@/backend/writeOnce'
import { showChoices } from '@/device/dialogs/dialogs'
import { $alert, $confirm, $disconnectionShowToast, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { focusWarning } from '@/shell/forms/fields'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { donationUnits } from './donationUnits'
import {
  canClear,
  fieldLabels,
  firstError,
  initialForm,
  isEdited,
  type InvoiceForm,
  type InvoiceWay,
} from './invoiceWays'
import { t } from './texts'

/**
 * Stands for the settings while they load and for a member who has none. With no default type,
 * initialForm turns the default switch on.
 */
const noSettings: InvoiceSettings = {
  DefaultInvoiceType: null,
  Personal: null,
  Company: null,
  Donate: null,
  Carrier: null,
}

/**
 * Text that matches no unit comes back as it is, so addresses and barcodes can pass through here
 * too.
 */
const unitName = (text: string) => donationUnits.find(({ NPOBAN }) => NPOBAN === text)?.unitName ?? text

/** `Data.Status` of a barcode that was saved although the national platform couldn't check it. */
const unchecked = 2

export const readInvoiceSettings = async (): Promise<InvoiceSettings> => (await invoiceList()).Data ?? noSettings

/** Adds, changes or clears one way. The form shows only once the settings are known, as they decide on POST or PUT. */
export function useInvoiceForm(way: InvoiceWay) {
  const store = useAppStore()
  const { back } = usePageNavigation()
  // The first load is content with the store's copy; a reload skips it and asks the back end.
  const loading = useLoad(async (isReload) => (!isReload && store.invoiceInfo) || readInvoiceSettings(), null)
  const settings = computed(() => loading.data.value ?? noSettings)
  const isStored = computed(() => Boolean(settings.value[way.record]))
  const isCurrentDefault = computed(() => settings.value.DefaultInvoiceType === way.type)

  /** What the form was filled from or saved as. Other readings leave it alone. */
  const opened = shallowRef(noSettings)
  const initial = computed(() => initialForm(way, opened.value, store.personalInfo?.Email ?? ''))
  // A copy, so that typing leaves `initial` untouched for the comparison in isEdited.
  const form = reactive({ ...initial.value })
  const warnings = ref<Partial<Record<keyof InvoiceForm, string>>>({})
  watch(
    loading.data,
    (loaded) => {
      // Must come before the form is filled, since `initial` is computed from `opened`.
      opened.value = loaded ?? noSettings
      Object.assign(form, initial.value)
    },
    { once: true },
  )

  /** The fields as they are stored. Of a way that was cleared meanwhile, the opened ones count. */
  const storedFields = (now: InvoiceSettings) =>
    initialForm(way, { ...now, [way.record]: now[way.record] ?? opened.value[way.record] }, '')
  // The facts list the way's own fields by label, with a donation unit shown by name. The default
  // switch is not among them.
  const { withChanges } = useAgreement({
    read: async () => storedFields((await loading.readNow()) ?? noSettings),
    facts: (fields) => way.fields.map((name) => ({ label: t(fieldLabels[name]), value: unitName(fields[name]) })),
  })

  /** Other pages read the store's copy. If it can't be refreshed it is dropped, so that they load it again. */
  const refreshStore = () => readInvoiceSettings().catch(() => (store.invoiceInfo = null))

  // The last function compares the form with a new reading. It passes "" as the member's address:
  // with the real one, a missing personal record would be filled with it, look equal to the form
  // and count as saved.
  const send = writeOnce(
    () => `invoice setting ${way.record}`,
    async () => (await way.save(form, isStored.value)).Data,
    async () => !isEdited(way, form, initialForm(way, await readInvoiceSettings(), '')),
  )
  const remove = writeOnce(
    () => `removed invoice setting ${way.record}`,
    () => way.remove(),
    async () => !(await readInvoiceSettings())[way.record],
  )

  async function save() {
    // Has to finish before `send`, which reads the form when it runs and so sends the agreed
    // values.
    Object.assign(form, await withChanges(storedFields(opened.value), { ...form }))
    const result = await whileWaiting(send())
    // The saved state becomes the new starting point, so isEdited finds nothing left to lose. If
    // the refresh failed it gives null, and the old starting point stays.
    opened.value = (await refreshStore()) ?? opened.value
    return async () => {
      // The response is typed as unknown, hence the cast. The alert is awaited, so the toast and
      // the way back follow once it is closed.
      if (way.record === 'Carrier' && (result as { Status?: number } | null)?.Status === unchecked)
        await alertAndWait({
          alertTitle: t('InvoiceMobileBarcode.ErrorAlert2Title'),
          alertText: t('InvoiceMobileBarcode.ErrorAlert2'),
        })
      $showToast(t(isStored.value ? 'InvoiceSetting.UpdateSuccess' : 'InvoiceSetting.AddSuccess'))
      back()
    }
  }

  const showSaveFailure = () => $showToast(t(isStored.value ? 'InvoiceSetting.UpdateFail' : 'InvoiceSetting.AddFail'))
  // Each special code has its own alert only for the way it concerns; for the other ways it ends
  // in the general failure toast.
  const saving = useAction(save, {
    errors: {
      500004: way.record === 'Donate' ? () => $alert(t('InvoiceDonate.ErrorAlert1')) : showSaveFailure,
      400007: way.record === 'Carrier' ? () => $alert(t('InvoiceMobileBarcode.ErrorAlert1')) : showSaveFailure,
      default: showSaveFailure,
    },
  })

  const explainDefault = () => $alert(t('InvoiceSetting.DeleteUnable'))
  const clearing = useAction(
    async () => {
      // Read afresh, because a way stored or cleared since the page opened can change whether the
      // default may go.
      const now = (await loading.readNow()) ?? noSettings
      if (!canClear(way, now)) return explainDefault
      // A record that is already gone needs no request, but the store is still refreshed and the
      // page left.
      if (now[way.record]) await remove()
      await refreshStore()
      return back
    },
    { spinner: true, errors: { default: () => $showToast(t('InvoiceSetting.DeleteFail')) } },
  )

  function submitData() {
    const invalid = firstError(way, form)
    if (!invalid) return saving.run()
    warnings.value = { [invalid.name]: t(invalid.error) }
    return focusWarning(t(invalid.error))
  }

  async function deleteData() {
    if (!store.onLineType) return $disconnectionShowToast()
    // Refuses before asking, so that the member doesn't confirm something that can't be done.
    if (!canClear(way, settings.value)) return explainDefault()
    if (await $confirm(t('General.DeleteConfirm'))) await clearing.run()
  }

  function setDefault(isOn: boolean) {
    // The current default can't be switched off here, so the form keeps its value; the default
    // moves when another way is saved as default.
    if (isCurrentDefault.value) $alert(t('InvoiceSetting.DefaultUnable'))
    else form.IsDefault = isOn
  }

  /** Dismissing the question keeps the page and its changes. */
  async function checkBack() {
    if (!isEdited(way, form, initial.value)) return back()
    // The labels also identify the answer, as the choice is compared with them; they have to
    // differ from each other.
    const [discard, keep] = [t('General.No'), t('General.Yes')]
    const choice = await showChoices({
      title: t('General.SystemAlertTitle'),
      message: t('General.SaveConfirm'),
      buttons: [discard, keep],
    })
    // Doesn't call `back` itself: a successful save does that, and an invalid field keeps the page
    // open.
    if (choice === keep) await submitData()
    if (choice === discard) back()
  }
  useBackKey(checkBack)

  return { ...loading, form, warnings, isStored, isCurrentDefault, submitData, deleteData, setDefault, checkBack }
}
