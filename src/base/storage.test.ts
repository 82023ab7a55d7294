/*
 * Exercises encrypted storage from writing to reading, including full storage, failed encryption,
 * unreadable values and the move from plain text. Most tests go through `$setLocalStorage` and
 * `$getLocalStorage`, then look at the raw `localStorage` entry or the logged event. The last
 * group checks the device record, which is kept under the key `control`.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { analytics } from '@/device/vendors/analytics'
import { $getLocalStorageControl, $setLocalStorageControl } from './deviceRecord'
import { EnvConfig } from './env'
import {
  $getLocalStorage,
  $localStorageCheck,
  $setLocalStorage,
  readStored,
  transformLocastorageToAES256,
} from './storage'

const record = '{"loginType":3,"name":"林怡君"}'
/** The record above, encrypted by an independent program with the local build's key. */
const encrypted = 'iY4pViJjShk5EI6l9q6+zFVNpTkxOyUAIDoOpoaDR8hU5R85mDI8/Ei7oqkBOJ6J'

// Clearing `localStorage` doesn't empty the module's map of decrypted values. That does no harm
// between tests, because an entry counts only while its ciphertext equals what is stored now.
beforeEach(() => {
  localStorage.clear()
  vi.restoreAllMocks()
})

describe('encrypted storage', () => {
  it('writes and reads what other programs with the same key write and read', () => {
    $setLocalStorage('Membership', record)
    // A fixed ciphertext can be expected because ECB uses no random initialization vector: the
    // same key and text give the same bytes each time.
    expect(localStorage.getItem('Membership')).toBe(encrypted)
    expect($getLocalStorage('Membership')).toBe(record)
  })

  it('reads what another tab has changed or removed since', () => {
    $setLocalStorage('deviceName', 'Pixel')
    $setLocalStorage('accountMail', 'a@b.tw')
    expect($getLocalStorage('deviceName')).toBe('Pixel')
    // Copies ciphertext between keys, as another tab might write it. The key name isn't part of
    // the encryption, so the text stays readable, and the changed ciphertext must override the
    // remembered 'Pixel'.
    localStorage.setItem('deviceName', localStorage.getItem('accountMail') ?? '')
    expect($getLocalStorage('deviceName')).toBe('a@b.tw')
    localStorage.removeItem('deviceName')
    expect($getLocalStorage('deviceName')).toBeNull()
  })

  it('tells an absent value from an empty and an unreadable one', () => {
    const logEvent = vi.spyOn(analytics, 'logEvent')
    localStorage.setItem('accountMail', '')
    // Null means that no entry exists. An empty entry returns early from `$decrypt`, before
    // anything can fail, so no event is logged.
    expect([$getLocalStorage('deviceName'), $getLocalStorage('accountMail')]).toEqual([null, ''])
    expect([$localStorageCheck('deviceName'), $localStorageCheck('accountMail')]).toEqual([false, false])
    expect(logEvent).not.toHaveBeenCalled()

    // Plain JSON isn't base64, so `atob` throws, and the reader gets an empty string and one
    // event.
    localStorage.setItem('Membership', record)
    expect($getLocalStorage('Membership')).toBe('')
    expect(logEvent).toHaveBeenCalledWith('decryptFail', { info: 'Membership' })
  })

  it('keeps the good record when there is no room for a new one', () => {
    $setLocalStorage('Membership', record)
    const setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
    // `removeItem` is needed because `storeText` drops the large copies before its second attempt.
    // The stub has no `getItem`, so it must be gone before the record is read back.
    vi.stubGlobal('localStorage', { setItem, removeItem: () => {} })
    $setLocalStorage('Membership', '{}')
    vi.unstubAllGlobals()
    expect($getLocalStorage('Membership')).toBe(record)
  })

  it('drops the copy of the home page for a record that would not fit', () => {
    const kept = new Map([['indexCacheData', 'sections']])
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem(key: string, text: string) {
        // Writing fails as long as the copy is there: the first attempt throws, the copies are
        // removed, and the second attempt succeeds.
        if (kept.has('indexCacheData')) throw new DOMException('full', 'QuotaExceededError')
        kept.set(key, text)
      },
      removeItem: (key: string) => kept.delete(key),
    })
    expect($setLocalStorage('Membership', record)).toBe(true)
    // Has to run before the stub is removed, since the record exists only in the stub's map.
    expect($getLocalStorage('Membership')).toBe(record)
    vi.unstubAllGlobals()
  })

  it('keeps the good record when enciphering fails', () => {
    const logEvent = vi.spyOn(analytics, 'logEvent')
    $setLocalStorage('Membership', record)
    const key = EnvConfig.SecureKey
    // The key is read anew for each encryption, so the change works at once. It must be put back,
    // because later tests encrypt with the same object.
    EnvConfig.SecureKey = ''
    $setLocalStorage('Membership', '{}')
    EnvConfig.SecureKey = key
    expect(readStored('Membership')).toEqual({ loginType: 3, name: '林怡君' })
    expect(logEvent).toHaveBeenCalledWith('encryptFail', { info: 'Membership' })
  })

  it('encrypts what older versions left in plain form, and only that', () => {
    localStorage.setItem('Membership', record)
    localStorage.setItem('deviceName', '怡君')
    $setLocalStorage('accountMail', 'yijun@example.com')
    transformLocastorageToAES256()
    // The second run must change nothing. Ciphertext doesn't start with a brace or bracket, so
    // `Membership` is skipped, and `deviceName` is skipped because it now decrypts to some text.
    transformLocastorageToAES256()
    expect(localStorage.getItem('Membership')).toBe(encrypted)
    expect($getLocalStorage('deviceName')).toBe('怡君')
    expect($getLocalStorage('accountMail')).toBe('yijun@example.com')
  })
})

describe('the device record', () => {
  it('is made whole with its first field, in the order that every reader knows', () => {
    $setLocalStorageControl('code', 'A1B2')
    // Flattened to a list because `toEqual` ignores the order of an object's keys.
    expect(Object.entries(readStored('control') ?? {}).flat()).toEqual(
      // prettier-ignore
      ['register', '', 'code', 'A1B2', 'uuid', '', 'com_count', '', 'time', '', 'token', '', 'device', '', 'Ver', '',
        'AuthorizationToken', '', 'SQLite_version', '', 'idfaV2', '', 'fcmToken', '', 'model', '', 'modelVersion', '',
        'mcc', '', 'mnc', ''],
    )
  })

  it('starts anew when what is stored can not be read', () => {
    localStorage.setItem('control', 'foreign text')
    expect($getLocalStorageControl('code')).toBe('')
    $setLocalStorageControl('code', 'A1B2')
    expect($getLocalStorageControl('code')).toBe('A1B2')
  })
})
