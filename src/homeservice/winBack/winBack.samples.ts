import { getGift } from '@/navigation/flows/gifts'

/** No page offers a visitor a gift, so this opens it as a link would. */
export async function openWinBackGift() {
  await getGift('5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0020')
  return undefined
}
