/**
 * Keeps values by name in a single IndexedDB object store. Each access opens its own connection,
 * does its reading and any writing in one transaction, and closes the connection however that
 * ends.
 */
const openStorage = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const opening = indexedDB.open('dovrin', 1)
    opening.onupgradeneeded = () => opening.result.createObjectStore('kept')
    opening.onsuccess = () => resolve(opening.result)
    opening.onerror = () => reject(opening.error ?? new Error('This browser keeps nothing'))
  })

/**
 * Reads a value from IndexedDB, which all tabs share. With `change`, updates it in one transaction: returning undefined
 * deletes it, and throwing leaves it unchanged.
 */
export async function accessIndexedDb<T>(name: string, change?: (kept: T | undefined) => T | undefined) {
  const storage = await openStorage()
  return new Promise<T | undefined>((resolve, reject) => {
    const transaction = storage.transaction('kept', change ? 'readwrite' : 'readonly')
    const store = transaction.objectStore('kept')
    const reading = store.get(name) as IDBRequest<T | undefined>
    let value: T | undefined
    let problem: Error | null = null
    reading.onsuccess = () => {
      value = reading.result
      if (!change) return
      try {
        value = change(value)
        if (value === undefined) store.delete(name)
        else store.put(value, name)
      } catch (error) {
        // An abort called from script leaves `transaction.error` null, so what `change` threw is
        // kept here for `onabort` to reject with.
        problem = error as Error
        transaction.abort()
      }
    }
    // Resolves on completion and not right after `put`, because a write can still fail while it is
    // committed, as when the quota is exceeded.
    transaction.oncomplete = () => resolve(value)
    transaction.onabort = () => reject(problem ?? transaction.error ?? new Error('The change was given up'))
  }).finally(() => storage.close())
}
