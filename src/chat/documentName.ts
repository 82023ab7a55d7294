import { decodeAgain } from '@/base/queryParameters'

const fileName = /^[^?#]*\/([^/?#]+\.(?:pdf|docx?|xlsx?|pptx?|od[tsp]|rtf|txt|csv|zip|mp[34]|m4a|mov))(?:[?#]|$)/i

/** The file name of an attachment that isn't a picture, though messages name both by `Url`. */
export function documentName(address = '') {
  const name = fileName.exec(address)?.[1]
  return name && decodeAgain(name)
}
