import { formatDate } from '@/base/dates'
import { orderUpdateOrderImgWarterMark } from '@/backend/endpoints/orders'
import { listFrom } from '@/backend/http'

/** Stores a photo for an order. Resolves to the URL of the watermarked copy. */
export async function uploadOrderPhoto(photo: File) {
  const form = new FormData()
  form.append('file0', photo, formatDate(new Date(), 'YYYYMMDD[f]HHmmssSSS'))
  const [stored] = listFrom(await orderUpdateOrderImgWarterMark(form))
  if (!stored?.FileUrl) throw new Error('The photo was not stored')
  return stored.FileUrl
}
