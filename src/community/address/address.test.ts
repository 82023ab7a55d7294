/*
 * Checks the address rules, the editor's logic and the city fields, with the endpoints and dialogs
 * mocked. The editor is a composable, so `openEditor` runs it in a component that renders nothing
 * and hands its functions to the test. An editor test sets what the server answers, changes
 * `form`, calls `save` or `confirmClose`, and reads the outcome from the calls to the mocks.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { accountEditRegisterAddress, accountGetUserAddress, accountRegisterAddress } from '@/backend/endpoints/account'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import type { SavedAddress } from '@/backend/store/session'
import { $confirm, $errorAlert, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { findAddressError } from './addressRules'
import CityAreaFields from './CityAreaFields.vue'
import SelectCityArea from './SelectCityArea.vue'
import { useAddressEditor, type AddressEditorProps } from './useAddressEditor'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/backend/endpoints/account')

const fields = {
  Name: '林怡君',
  Phone: '0912345678',
  City: '新北市',
  Area: '板橋區',
  PostNumber: '220',
  Address: '文化路 88 號',
}
const home: SavedAddress = { Id: 1, ...fields, IsDefault: 1 }
const office: SavedAddress = { ...home, Id: 2, IsDefault: 0 }
/**
 * The store and the server start with the same `saved` list. A test about another phone's change
 * must mock `accountGetUserAddress` after this call, which would otherwise overwrite it.
 */
function openEditor(props: AddressEditorProps, saved = [home, office]) {
  useAppStore().addressInfo = saved
  const callbacks = { close: vi.fn(), onDone: vi.fn() }
  vi.mocked(accountGetUserAddress).mockResolvedValue(responseWith(saved))
  // The spy keeps what `useAddressEditor` returned, since the component's own setup returns
  // nothing.
  const setup = vi.fn(() => useAddressEditor(props, callbacks))
  mount({ setup: () => void setup(), render: () => null })
  const [editor] = setup.mock.results.map(({ value }) => value as ReturnType<typeof setup>)
  if (!editor) throw new Error('The editor was not set up')
  // The form is empty until `reset` fills it from the props.
  editor.reset()
  return { ...editor, ...callbacks }
}

// Clearing forgets the calls but not the answers, so without these lines a test that made
// `$confirm` answer false would affect the next.
beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked($confirm).mockResolvedValue(true)
  vi.mocked(accountEditRegisterAddress).mockResolvedValue(responseWith(null))
})

// Each row is laid over `home`. After its 0, a landline needs eight more characters: 037123456 has
// them, 03712345 is one short. The row without a city still gives PhoneError, as the fields are
// checked in the form's order.
it.each([
  [{}, undefined],
  [{ Phone: '0223456789#12' }, undefined],
  [{ Phone: '037123456' }, undefined],
  [{ Phone: '03712345' }, 'PhoneError'],
  [{ Phone: '091234567' }, 'PhoneError'],
  [{ Phone: '02-23456789' }, 'PhoneError'],
  [{ Phone: '912345678', City: '' }, 'PhoneError'],
  [{ Name: '', Phone: '' }, 'NofillName'],
  [{ Phone: '' }, 'NofillPhone'],
  [{ Area: '', Address: '' }, 'NofillArea'],
])('checks %j: %s', (change, message) => expect(findAddressError({ ...home, ...change })?.message).toBe(message))

it('makes a first address the default, and keeps the form open when adding is refused', async () => {
  vi.mocked(accountRegisterAddress).mockRejectedValue(refusalWith())
  const { form, save, hasDefaultSwitch, close, onDone } = openEditor({}, [])
  Object.assign(form.value, fields)
  await save()
  // `fields` has no `IsDefault`, so the 1 can only come from `reset`, which found no saved
  // address.
  expect(accountRegisterAddress).toHaveBeenCalledWith({ ...fields, IsDefault: 1 })
  expect($errorAlert).toHaveBeenCalledOnce()
  expect([hasDefaultSwitch.value, close.mock.calls, onDone.mock.calls]).toEqual([false, [], []])
})

it('deletes the address as it was saved, and the default one only when it is the last', async () => {
  await openEditor({ addressData: home }).confirmDelete(home)
  expect($showToast).toHaveBeenLastCalledWith('無法刪除預設地址')

  const { form, confirmDelete } = openEditor({ addressData: home }, [home])
  form.value.Name = '改過的名字'
  await confirmDelete(home)
  // One call in all: the refused deletion sent nothing, and the name typed into the form was left
  // out.
  expect(vi.mocked(accountEditRegisterAddress).mock.calls).toEqual([[{ ...home, IsDefault: -1 }]])
})

it('offers to save on closing only when something has changed', async () => {
  const { setDefault, confirmClose } = openEditor({ addressData: office })
  await confirmClose()
  expect($confirm).not.toHaveBeenCalled()
  setDefault(true)
  await confirmClose()
  expect(accountEditRegisterAddress).toHaveBeenCalledWith({ ...office, IsDefault: 1 })
})

it("keeps another phone's change of the same address, and asks when both have changed a field", async () => {
  const { form, save, onDone } = openEditor({ addressData: office })
  const moved = { ...office, City: '臺中市', Area: '西屯區', PostNumber: '407', Address: '市政路 12 號' }
  vi.mocked(accountGetUserAddress).mockResolvedValue(responseWith([home, moved]))
  form.value.Name = '陳美玲'
  await save()
  expect(accountEditRegisterAddress).toHaveBeenLastCalledWith({ ...moved, Name: '陳美玲' })
  expect($confirm).not.toHaveBeenCalled()

  const second = openEditor({ addressData: office })
  // `openEditor` has put the old list back, so the other phone's change is set again.
  vi.mocked(accountGetUserAddress).mockResolvedValue(responseWith([home, moved]))
  second.form.value.Address = '文化路 90 號'
  vi.mocked($confirm).mockResolvedValue(false)
  await second.save()
  expect($confirm).toHaveBeenCalledWith(
    expect.objectContaining({ confirmText: expect.stringContaining('現在 市政路 12 號\n您的修改 文化路 90 號') }),
  )
  // Still the first editor's call: answering no sends nothing.
  expect(accountEditRegisterAddress).toHaveBeenCalledOnce()
  expect(onDone).toHaveBeenCalledOnce()
})

it('closes, and says why, when another phone has deleted the address', async () => {
  const { form, save, close } = openEditor({ addressData: office })
  vi.mocked(accountGetUserAddress).mockResolvedValue(responseWith([home]))
  form.value.Name = '陳美玲'
  await save()
  expect(alertAndWait).toHaveBeenCalledWith(expect.objectContaining({ alertText: '這個地址已經刪除。' }))
  expect(close).toHaveBeenCalledOnce()
  expect(accountEditRegisterAddress).not.toHaveBeenCalled()
})

it("hands a guest's address over without a request", async () => {
  const { form, save, onDone } = openEditor({ isGuest: true }, [])
  Object.assign(form.value, fields)
  await save()
  // 0 although no address is saved, as only a member's first address becomes the default.
  expect(onDone).toHaveBeenCalledWith({ ...fields, IsDefault: 0 })
  expect(accountRegisterAddress).not.toHaveBeenCalled()
})

it('adds an address once when OK is tapped again while the editor slides away', async () => {
  vi.mocked(accountRegisterAddress).mockResolvedValue(responseWith(null))
  const { form, save } = openEditor({})
  Object.assign(form.value, fields)
  await save()
  // `close` is a mock here, so the editor stays mounted and takes the second call.
  await save()
  expect(accountRegisterAddress).toHaveBeenCalledOnce()
})

it("keeps a guest's unfinished address, since closing doesn't ask", () => {
  const { form, reset } = openEditor({ isGuest: true }, [])
  form.value.Name = '林怡君'
  // The second `reset` finds the draft kept for guests instead of starting from an empty form.
  reset()
  expect(form.value.Name).toBe('林怡君')
})

it('finds the districts of a saved city that its host writes with another character', () => {
  const cities = [{ city: '臺中市', area: [{ area: '西屯區', Zip5: '407' }] }]
  const page = mount(CityAreaFields, {
    props: { cities, city: '台中市', area: '西屯區' },
    global: { stubs: { ChoiceField: true, SelectCityArea: true } },
  })
  const [cityList, areaList] = page.findAllComponents(SelectCityArea)
  expect(areaList?.props('names')).toEqual(['西屯區'])
  // The city is already this one in its other spelling, so picking it must not clear the district.
  cityList?.vm.$emit('pick', '臺中市')
  expect(page.emitted('update:area')).toBeUndefined()
})
