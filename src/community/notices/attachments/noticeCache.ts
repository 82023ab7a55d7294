const expiryTime = 30 * 86_400_000

/** Keeps a feature's pictures for 30 days. */
export const noticeCache = (subFolder: string) => ({ subFolder, expiryTime })

/** The same for documents, as `openFile` takes it. */
export const documentCache = (subFolder: string) => ({ subFolder, cacheExpiryTime: expiryTime })
