/*
 * Loads the saved recipients when `opened` turns true, filters them by the search text and hands
 * the page one chosen contact. Edit mode gives `selectItem` a second meaning: it then marks
 * contacts, which `deleteData` removes after a confirmation.
 */
import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { isSameContent } from '@/base/data'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLatestRequest } from '@/shell/page/useLoad'
import { asRecipient, getContactCommon, setContactCommon, type SavedContact } from './savedContacts'
import { t } from './texts'

/** The list of saved recipients, loaded at each opening. The first with `currentName` is preselected. */
export function useSavedContacts(opened: Ref<boolean>, currentName: () => string) {
  // Shallow refs keep the loaded objects as they are, so `===` and `includes` can compare them
  // directly. The price is that a change shows only when the whole array is replaced, never after
  // a `push`.
  const contacts = shallowRef<SavedContact[]>([])
  const selectedItem = shallowRef<SavedContact>()
  const marked = shallowRef<SavedContact[]>([])
  const isEditMode = ref(false)
  const search = ref('')

  const shown = computed(() =>
    contacts.value.filter((contact) => {
      const { name, phone } = asRecipient(contact)
      return name.includes(search.value) || phone.includes(search.value)
    }),
  )
  /** A choice that the search hides gives way to the first match, so that only what shows can be submitted. */
  const chosen = computed(() => shown.value.find((contact) => contact === selectedItem.value) ?? shown.value[0])

  const { waiting, send, cancel } = useLatestRequest(() => {
    $showToast(t('ServiceContactCommon.GetCommonFail'))
    opened.value = false
  })

  watch(opened, (isOpen) => {
    if (!isOpen) return cancel()
    contacts.value = []
    isEditMode.value = false
    search.value = ''
    void send(getContactCommon, (list) => {
      contacts.value = list
      selectedItem.value = list.find(({ Name }) => Name === currentName())
    })
  })
  // A new search may hide a marked contact, so the marks go, and nothing out of sight gets
  // deleted.
  watch([search, isEditMode], () => (marked.value = []))
  watch(isEditMode, () => (selectedItem.value = undefined))

  function selectItem(contact: SavedContact) {
    if (!isEditMode.value) selectedItem.value = contact
    else if (marked.value.includes(contact)) marked.value = marked.value.filter((each) => each !== contact)
    else marked.value = [...marked.value, contact]
  }

  const { run: removeMarked } = useAction(
    async () => {
      const remaining = await getContactCommon() // another phone may have added some
      // Each mark takes out one equal entry: with A, B, B stored and one B marked, A and B remain.
      // An entry that is gone already gives -1 and is skipped, since `splice(-1, 1)` would remove
      // the last contact instead.
      for (const contact of marked.value) {
        const index = remaining.findIndex((each) => isSameContent(each, contact))
        if (index >= 0) remaining.splice(index, 1)
      }
      // Written before the view changes, so a failed write leaves the list and the marks as they
      // were.
      await setContactCommon(remaining)
      contacts.value = remaining
      marked.value = []
      return () => $showToast(t('ServiceContactCommon.DeleteCommonSuccess'))
    },
    { spinner: true, errors: { default: () => $showToast(t('ServiceContactCommon.DeleteCommonFail')) } },
  )

  async function deleteData() {
    const question = {
      confirmTitle: t('ServiceContactCommon.DeleteCommonTitle'),
      confirmText: t('ServiceContactCommon.DeleteCommonText'),
      isDestructive: true,
    }
    if (await $confirm(question)) await removeMarked()
  }

  return { contacts, shown, chosen, marked, isEditMode, search, waiting, selectItem, deleteData }
}
