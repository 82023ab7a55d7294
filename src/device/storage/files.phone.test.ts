/*
 * Tests the phone's side of `deviceFiles` against a fake file system, a map that outlives
 * simulated restarts. Downloads write `served.content` into that map, and the stubbed `fetch`
 * reads it back for the error page check. The tests cover folder names that differ between
 * installations, which addresses open as local files, which types are stored, and the cleanup
 * after a rejected download.
 */
import { beforeEach, expect, it, vi } from 'vitest'

/** The phone's files: content by path. */
const disk = vi.hoisted(() => new Map<string, string>())
const served = vi.hoisted(() => ({ content: '' }))

vi.mock('../platform', async (load) => ({ ...(await load<object>()), isNative: true }))
vi.mock('@capacitor/file-transfer', () => ({
  FileTransfer: { downloadFile: ({ path }: { path: string }) => disk.set(path, served.content) },
}))
vi.mock('@capacitor/filesystem', () => ({
  Directory: {},
  Filesystem: {
    // Lists only the first path segment, since the code looks for its folder in the root. An empty
    // disk therefore looks like a new installation.
    readdir: () => Promise.resolve({ files: [...disk.keys()].map((path) => ({ name: path.split('/')[0] })) }),
    mkdir: () => Promise.resolve(),
    getUri: ({ path }: { path: string }) => ({ uri: path }),
    // The constant time keeps a file's address the same after a restart, because the address ends
    // in `?` and this number.
    stat: ({ path }: { path: string }) => Promise.resolve(disk.has(path) ? { uri: path, mtime: 1 } : undefined),
    deleteFile: ({ path }: { path: string }) => Promise.resolve(disk.delete(path)),
    rename: ({ from, to }: { from: string; to: string }) => disk.set(to, disk.get(from) ?? '').delete(from),
  },
}))

const opened = vi.hoisted((): unknown[] => [])
vi.mock('@capacitor/file-viewer', () => {
  const open = (file: object) => Promise.resolve(opened.push(file))
  return { FileViewer: { openDocumentFromLocalPath: open, openDocumentFromUrl: open } }
})

async function startApp() {
  // Forgets the module's folder promise and known URIs, as a restart would; only `disk` survives.
  vi.resetModules()
  return (await import('./files')).deviceFiles
}

beforeEach(() => {
  disk.clear()
  served.content = 'content'
  vi.stubGlobal('fetch', (path: string) => Promise.resolve(new Response(disk.get(path))))
})

it('finds a file after a restart, at an address that differs between installations', async () => {
  const install = async () => (await startApp()).download('https://files.test/a.PDF', 'cache/a.PDF')
  const copy = await install()
  expect(await (await startApp()).find('cache/a.PDF')).toBe(copy)
  await (await startApp()).remove('cache/a.PDF')
  expect(disk.size).toBe(0)
  // Removing the last file left no folder to find, so this installation picks a new random name.
  expect(await install()).not.toBe(copy)
})

it('opens its own copies as files, and no other address, whatever path that names', async () => {
  const copy = await (await startApp()).download('https://files.test/a.pdf', 'cache/a.pdf')
  // Imported without another reset, so it shares the `files` module that recorded the copy's
  // native URI.
  const { openDocument } = await import('./documents')
  const strange = ['https://evil.test', location.origin].map((site) => `${site}/_capacitor_file_/data/data/app/secret`)
  for (const address of [copy, ...strange]) expect(await openDocument(address)).toBe(true)
  expect(opened).toEqual([{ path: [...disk.keys()][0] }, ...strange.map((url) => ({ url }))])
})

it.each(['a.html', 'a.SVG', 'a.xhtml', 'a.xml', 'a.unknown'])(
  '%s could run scripts and stays on its host',
  async (name) => {
    const address = `https://files.test/${name}`
    expect(await (await startApp()).download(address, `cache/${name}`)).toBe(address)
    expect(disk.size).toBe(0)
  },
)

it.each([
  '<html><script>steal()</script>',
  '<!-- captive portal --><html>',
  '<meta http-equiv="refresh" content="0; url=/login">',
  '<?xml version="1.0"?><Error>',
  '{"Status":0}',
  '',
])('rejects the download %j, leaves nothing of it behind and keeps the former copy', async (content) => {
  const files = await startApp()
  await files.download('https://files.test/a.css', 'cache/a.css')
  served.content = content
  await expect(files.download('https://files.test/a.css', 'cache/a.css')).rejects.toThrow('error page')
  // One entry proves both points: the `.part` file is gone, and the rename that would have
  // replaced the first copy never ran.
  expect([...disk.values()]).toEqual(['content'])
})
