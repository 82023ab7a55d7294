/*
 * Builds the blocks from which the home page is put together: links, sections, and items with
 * pictures. The plain helpers need no request; blocksFor() binds the others to one, because
 * picture addresses come from its fileUrl(). The builders stack: item() extends link(), service()
 * fills an item from a service's data, and offer() alters the result of service().
 */
import type { MemberComponent } from '../../../src/backend/serverDriven.ts'
import type { Request } from '../../endpoint.ts'
import { findService } from '../../world/services.ts'
import { homePicturePath, posters, type PictureKind, type Poster, type Subject } from './homePictures.ts'

export type Block = MemberComponent

export const reaction = (Path: string, Value: string) => ({ Path, GoogleAnalytics: { Event: '首頁', Value } })

/**
 * The title doubles as the analytics value, so rewording a link also changes what is reported for
 * it.
 */
export const link = (Title: string, path: string): Block => ({ Title, Reaction: reaction(path, Title) })

export const servicePath = (id: number) => `app://LS_A_Intro?s_id=${id}`

/**
 * rest is spread last, so it can add any field and would also replace ComponentId or Style if it
 * held them.
 */
export const section = (ComponentId: string, Name: string, rest: Block = {}): Block => ({
  ComponentId,
  Style: { Name },
  ...rest,
})

/** Builders of the items whose pictures are on the file host. */
export function blocksFor({ fileUrl }: Request) {
  const medias = (subject: Subject, kind: PictureKind | 'poster') => [
    { MediaType: 0, Path: fileUrl(homePicturePath(subject, kind)) },
  ]
  const item = (kind: PictureKind, subject: Subject, title: string, path: string, SubTitle?: string): Block => ({
    ...link(title, path),
    SubTitle,
    Medias: medias(subject, kind),
  })
  const poster = (subject: Poster, path: string): Block => ({
    ...link(posters[subject].join('，'), path),
    Medias: medias(subject, 'poster'),
  })
  // Only the drawing comes from the service; the caller chooses the title, which lets the same
  // service have a shorter name in a narrow section.
  const serviceIcon = (id: number, title: string) => item('icon', findService(id).drawing, title, servicePath(id))
  function service(id: number): Block {
    const { drawing, title, price } = findService(id)
    // A price of 1680 reads "$1,680 起".
    return item('card', drawing, title, servicePath(id), `$${price.toLocaleString('en-US')} 起`)
  }
  /** A service with its price as the sale amount. */
  function offer(id: number, regular: number): Block {
    // The order matters: the service's own price first, the regular one second.
    const amounts = [findService(id).price, regular].map((amount) => amount.toLocaleString('en-US'))
    // SubTitle is cleared after the spread, as service() has already put the price there.
    return { ...service(id), SubTitle: undefined, Description: amounts }
  }
  return { medias, item, poster, serviceIcon, service, offer }
}
