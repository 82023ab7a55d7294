/*
 * Drives `openFile` down its native path with cache, viewer, toast and system browser mocked,
 * while address parsing stays real. The cases follow an address from the check that it is a web
 * link, through the optional cached copy, to the viewer and its fallback.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { cacheFile } from '@/backend/cache/fileCache'
import { openDocument } from '@/device/storage/documents'
import { openInSystem } from '@/device/openAddress'
import { showToast } from '@/device/dialogs/toast'
import { openFile } from './documents'

vi.mock('@/backend/cache/fileCache', () => ({ cacheFile: vi.fn() }))
vi.mock('@/device/storage/documents', () => ({ openDocument: vi.fn() }))
vi.mock('@/device/dialogs/toast', () => ({ showToast: vi.fn(() => Promise.resolve()) }))
// Spreads the real module and overrides only `isNative`, because without it `openFile` would go to
// the browser and never reach the viewer.
vi.mock('@/device/platform', async (load) => ({ ...(await load<object>()), isNative: true }))
// `openFile` needs the real `parseAddress` and `isWeb` from this module, so only the call that
// would leave the app is replaced.
vi.mock('@/device/openAddress', async (load) => ({ ...(await load<object>()), openInSystem: vi.fn() }))

beforeEach(() => vi.clearAllMocks())

it("shows the phone's own copy of a document", async () => {
  vi.mocked(openDocument).mockResolvedValue(true)
  vi.mocked(cacheFile).mockResolvedValue('copy.pdf')
  await openFile('https://files.test/a.pdf', { subFolder: 'rules', cacheExpiryTime: 1000 })
  expect(cacheFile).toHaveBeenCalledWith('https://files.test/a.pdf', { subFolder: '/file/rules', expiryTime: 1000 })
  expect(openDocument).toHaveBeenCalledWith('copy.pdf')
  expect(openInSystem).not.toHaveBeenCalled()
})

it('falls back to its address without a copy, and to the browser without a viewer', async () => {
  vi.mocked(openDocument).mockResolvedValue(false)
  vi.mocked(cacheFile).mockResolvedValue(undefined)
  // An empty cache object still asks for a copy, in the plain '/file' folder, whereas leaving it
  // out skips `cacheFile` altogether.
  await openFile('https://files.test/a.pdf', {})
  expect(openDocument).toHaveBeenCalledWith('https://files.test/a.pdf')
  expect(openInSystem).toHaveBeenCalledWith('https://files.test/a.pdf')
})

it('lets the caller replace the fallback to the browser', async () => {
  vi.mocked(openDocument).mockResolvedValue(false)
  const onNoViewer = vi.fn()
  await openFile('https://files.test/a.pdf', undefined, onNoViewer)
  expect(onNoViewer).toHaveBeenCalledOnce()
  expect(openInSystem).not.toHaveBeenCalled()
})

// Valid escapes such as %20 and %2F must not be encoded twice. In "5%.pdf" the percent sign is
// followed by ".p", which is not two hex digits, so it becomes %25 before parsing.
it.each([
  ['https://files.test/a b%20c.pdf?d=%2F', 'https://files.test/a%20b%20c.pdf?d=%2F'],
  ['https://files.test/調漲 5%.pdf', 'https://files.test/%E8%AA%BF%E6%BC%B2%205%25.pdf'],
])('reads %s as servers mean it', async (address, meant) => {
  await openFile(address)
  expect(openDocument).toHaveBeenCalledWith(meant)
})

// An address that does not parse and one with a scheme other than the web's end in the same toast,
// before the viewer is tried.
it.each(['', 'a.pdf', 'intent:a', 'file:///etc/hosts'])('says that "%s" leads nowhere', async (address) => {
  await openFile(address)
  expect(showToast).toHaveBeenCalledWith('無效連結')
  expect(openDocument).not.toHaveBeenCalled()
})
