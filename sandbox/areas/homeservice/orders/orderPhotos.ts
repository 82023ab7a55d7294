import type { Order } from '../../../world/orders.ts'

/** The buyer's photos of an order. Sample photos are paths on the file host. */
export const orderPhotos = ({ id, photos }: Order, fileUrl: (path: string) => string) =>
  photos.map((photo, index) => ({ Id: id * 100 + index, Uri: photo.startsWith('http') ? photo : fileUrl(photo) }))
