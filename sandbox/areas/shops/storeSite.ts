import type { Request } from '../../endpoint.ts'
import { site } from '../../site.ts'

/** The web site that all sample stores share. */
export const storeSite = site(`${import.meta.dirname}/store-site.html`, '店家網站')

export const storeSiteUrl = ({ fileUrl }: Request) => new URL('/hosts/store-site/', fileUrl('/')).href
