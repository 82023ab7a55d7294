/*
 * Runs the saved-contacts composable against mocked storage calls and a mocked confirmation, and
 * checks which list a deletion writes back. The fake read builds new objects from `saved` each
 * time, so a marked contact can be found again only by its content, not by identity.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { deviceConfirm } from '@/device/dialogs/dialogs'
import { getContactCommon, setContactCommon, type SavedContact } from './savedContacts'
import { useSavedContacts } from './useSavedContacts'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/device/dialogs/toast', () => ({ showToast: () => Promise.resolve() }))
vi.mock('./savedContacts', async (original) => ({
  ...(await original<object>()),
  getContactCommon: vi.fn(),
  setContactCommon: vi.fn(),
}))

const contact = (Name: string): SavedContact => ({
  Name,
  Phone: '0912345678',
  Address: '1號',
  PostNumber: '106',
  City: '臺北市',
  Area: '大安區',
})

it('deletes only what is marked, and keeps what another phone has added meanwhile', async () => {
  const saved = ['阿姨', '舅舅', '舅舅']
  vi.mocked(getContactCommon).mockImplementation(() => Promise.resolve(saved.map(contact)))
  vi.mocked(deviceConfirm).mockResolvedValue(1)
  const opened = ref(false)
  const list = effectScope().run(() => useSavedContacts(opened, () => ''))
  // The composable's watcher runs on a change, so `opened` has to start as false for this to load
  // the list.
  opened.value = true
  await flushPromises()
  if (!list) throw new Error('No list')
  list.isEditMode.value = true
  await flushPromises()
  // Marks one of two equal entries; the other must survive.
  list.shown.value.slice(1, 2).forEach(list.selectItem)
  // Added after the list was loaded, so only the fresh read in `deleteData` can see it.
  saved.push('鄰居')
  await list.deleteData()
  expect(vi.mocked(setContactCommon).mock.lastCall?.[0].map(({ Name }) => Name)).toEqual(['阿姨', '舅舅', '鄰居'])
})
