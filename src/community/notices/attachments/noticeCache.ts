/** Photos and documents of notices stay in the file cache for 30 days, in the folder of their feature. */
export const noticeCache = (subFolder: string) => ({ subFolder, expiryTime: 30 * 86_400_000 })
