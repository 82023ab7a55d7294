/*
 * Mounts the photo field with the camera, the pickers and the toasts mocked, and plays a user who
 * adds and removes photos. `show` holds the model value outside the field and passes each update
 * back in, as a parent with `v-model` would. Its `add` sets what the next pick returns, clicks the
 * add tile and waits for the outcome. The tests then compare the model value, the uploads and the
 * toasts.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { h, ref } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { pickPhoto } from '@/device/camera/photos'
import { chooseAction } from '@/device/dialogs/pickers'
import { showToast } from '@/device/dialogs/toast'
import PhotoField from './PhotoField.vue'

vi.mock('@/device/camera/photos')
vi.mock('@/device/dialogs/pickers')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/device/dialogs/toast')

const photoOf = (size: number) => new File([new Uint8Array(size)], 'door.jpg', { type: 'image/jpeg' })

/**
 * A render function is mounted instead of the field itself, so that a change of `photos` renders
 * the field again with the new value.
 */
function show(props: { limit: number; maxMegabytes?: number; upload?: (photo: File) => Promise<string> }) {
  const photos = ref<(string | File)[]>([])
  const update = (value: (string | File)[]) => (photos.value = value)
  const field = mount(() =>
    h(PhotoField<string | File>, { label: '照片', ...props, modelValue: photos.value, 'onUpdate:modelValue': update }),
  )
  async function add(picked: Awaited<ReturnType<typeof pickPhoto>> = { outcome: 'picked', file: photoOf(10) }) {
    vi.mocked(pickPhoto).mockResolvedValueOnce(picked)
    // `get` throws when the tile is missing, so each `add` also proves that the tile was there.
    await field.get('.empty').trigger('click')
    await flushPromises()
  }
  return { field, photos, add }
}

const toasts = () => vi.mocked(showToast).mock.calls.flat()

beforeEach(() => {
  // 0 is the first option, which `choosePhoto` takes as the camera.
  vi.mocked(chooseAction).mockResolvedValue(0)
  // The reset also forgets earlier calls, so `toasts` returns the messages of one test.
  vi.mocked(showToast).mockReset().mockResolvedValue()
  useAppStore().onLineType = 1
})

it.each([0, 1, 3])('offers the add tile until the limit %i is reached, and again after a removal', async (limit) => {
  const { field, photos, add } = show({ limit })
  // A limit of 0 behaves like 1 here: one photo can be added, and then the tile goes.
  for (let count = 0; count < Math.max(limit, 1); count++) await add()
  expect(field.find('.empty').exists()).toBe(false)
  const [, ...others] = photos.value
  await field.get('[aria-label="刪除 照片1"]').trigger('click')
  expect(photos.value).toEqual(others)
  expect(field.find('.empty').exists()).toBe(true)
})

it('uploads a photo of exactly the size limit and refuses a larger one', async () => {
  const upload = vi.fn(() => Promise.resolve('/stored.jpg'))
  const { photos, add } = show({ limit: 6, maxMegabytes: 8, upload })
  await add({ outcome: 'picked', file: photoOf(8 * 1_048_576) })
  // One byte above 8 × 1,048,576 = 8,388,608. It is refused before the upload, which therefore
  // runs once.
  await add({ outcome: 'picked', file: photoOf(8 * 1_048_576 + 1) })
  expect([photos.value, upload.mock.calls.length]).toEqual([['/stored.jpg'], 1])
  expect(toasts()).toEqual(['上傳照片單張最多可為8MB'])
})

it('uploads nothing and shows nothing once its page is gone', async () => {
  let fail!: (error: Error) => void
  const upload = vi.fn(() => new Promise<string>((_, reject) => (fail = reject)))
  const uploading = show({ limit: 6, upload })
  await uploading.add()
  // The upload is still running at this point; its failure arrives after the field has gone and
  // must not raise a toast.
  uploading.field.unmount()
  fail(new Error('HTTP 500'))

  const picking = show({ limit: 6, upload })
  const added = picking.add()
  // Here the field goes while the photo is still being picked. The pick succeeds, but the upload
  // count stays at the 1 from the first half.
  picking.field.unmount()
  await added
  expect([upload.mock.calls.length, toasts()]).toEqual([1, []])
})

it('adds nothing after a cancel, a camera failure or a failed upload, and reports the failures', async () => {
  const { photos, add } = show({ limit: 6, upload: () => Promise.reject(new Error('HTTP 500')) })
  await add({ outcome: 'cancelled' })
  await add({ outcome: 'failed' })
  await add()
  expect(photos.value).toEqual([])
  // The cancel adds no message: the first toast is for the camera, the second for the upload.
  expect(toasts()).toEqual(['相機或照片載入失敗，請再試一次。', '選取失敗'])
})
