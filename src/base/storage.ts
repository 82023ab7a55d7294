import { ecb } from '@noble/ciphers/aes.js'
import { $firebaseLogEvent } from './analytics'
import { EnvConfig } from './env'

const cipher = () => ecb(new TextEncoder().encode(EnvConfig.SecureKey))

// Plain loops: records are decrypted before the first paint, and `Array.from` takes several times as long.
function toBase64(bytes: Uint8Array) {
  let binary = ''
  for (const byte of bytes) binary += String.fromCharCode(byte)
  return btoa(binary)
}

function fromBase64(text: string) {
  const binary = atob(text)
  const bytes = new Uint8Array(binary.length)
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}

/** Returns the ciphertext, or an empty string if encryption fails. */
function $encrypt(text: string, keyName: string): string {
  try {
    return toBase64(cipher().encrypt(new TextEncoder().encode(text)))
  } catch {
    void $firebaseLogEvent('encryptFail', keyName)
    return ''
  }
}

/** Returns the plaintext, or an empty string if the value wasn't encrypted with our key. */
export function $decrypt(cipherText: string, keyName: string): string {
  if (!cipherText) return ''
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(cipher().decrypt(fromBase64(cipherText)))
  } catch {
    void $firebaseLogEvent('decryptFail', keyName)
    return ''
  }
}

function hasRoomFor(key: string, text: string) {
  try {
    localStorage.setItem(key, text)
    return true
  } catch {
    return false
  }
}

/** Large copies of what the hosts send anyway. They make room for the rest. */
const copies = ['indexCacheData', 'defaultCommunityService', 'SmartLockerCommunityFunctionMap']

/** Keeps the previous value if storage is full, and returns false. */
export function storeText(key: string, text: string) {
  if (hasRoomFor(key, text)) return true
  void $firebaseLogEvent('storeFail', key)
  if (copies.includes(key)) return false
  copies.forEach((copy) => localStorage.removeItem(copy))
  return hasRoomFor(key, text)
}

/** Encrypts and stores a value. Keeps the previous value if encryption or storing fails, and returns false. */
export function $setLocalStorage(key: string, value: string) {
  const cipherText = $encrypt(value, key)
  return Boolean(cipherText) && storeText(key, cipherText)
}

/** Stores JSON unencrypted, so not for secrets. Read it with `parseRecord`. */
export const storePlain = (key: string, record: object | boolean) => storeText(key, JSON.stringify(record))

/** What each key was last decrypted from and to. Every request reads its tokens, and decrypting takes long. */
const decrypted = new Map<string, { cipherText: string; text: string }>()

export function $getLocalStorage(key: string): string | null {
  const cipherText = localStorage.getItem(key)
  const known = decrypted.get(key)
  if (known && known.cipherText === cipherText) return known.text
  decrypted.delete(key)
  if (cipherText === null) return null
  const text = $decrypt(cipherText, key)
  if (text) decrypted.set(key, { cipherText, text })
  return text
}

export const $localStorageCheck = (key: string) => Boolean(localStorage.getItem(key))

/** Decrypts and parses a stored object or array; null if it is missing or unreadable. */
export const readStored = <T extends object>(key: string) => parseRecord<T>($getLocalStorage(key))

export function parseRecord<T extends object>(text: string | null): T | null {
  // A failing `JSON.parse` is slow, and some callers run before the first paint.
  if (!text || !/^\s*[{[]/.test(text)) return null
  try {
    return JSON.parse(text) as T
  } catch {
    return null
  }
}

const encrypted = ['control', 'profileInfo', 'Membership', 'comInfo', 'communityInfo', 'ChatAuth']
const encipheredTexts = ['deviceName', 'accountMail']

/** Encrypts values that older versions stored in plain text. */
export function transformLocastorageToAES256() {
  for (const key of encrypted) {
    const stored = localStorage.getItem(key)
    if (stored && parseRecord(stored)) $setLocalStorage(key, stored)
  }
  for (const key of encipheredTexts) {
    const stored = localStorage.getItem(key)
    if (stored && !$getLocalStorage(key)) $setLocalStorage(key, stored)
  }
}
