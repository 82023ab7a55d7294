/*
 * Checks how an announcement's files are sorted and which text explains a failed check-in.
 */
import { expect, it } from 'vitest'
import { ApiFailure } from '@/backend/http'
import { splitFiles } from './builderFiles'
import { checkInErrorText } from './useCheckIn'

it('sorts files into photos and documents, and skips those without a name or address', () => {
  const files = ['a.PNG', 'b.webp', '', 'c.jpg.pdf'].map((file_path) => ({
    file_path,
    pic_path: [{ new_path: `/${file_path}` }],
  }))
  // A webp is not among the photo extensions, and "c.jpg.pdf" goes by its last one, so both count
  // as documents.
  expect(splitFiles([...files, { file_path: 'd.gif', pic_path: null }])).toEqual({
    photos: ['/a.PNG'],
    files: ['/b.webp', '/c.jpg.pdf'],
  })
})

const refusal = (fields: object) =>
  new ApiFailure(200, new Headers(), { Status: 0, Data: null, ErrorMessage: null, ...fields })
const ErrorMessage = { Code: 400099, Description: '說明' }

// The cases follow the order of precedence: a known code from `ErrorCode` or else from
// `ErrorMessage`, then `Message`, then `Description`, and the default text for an error without an
// envelope.
it.each([
  [refusal({ ErrorCode: '400043', ErrorMessage }), '您已開通過Velmoor會員權限'],
  [refusal({ ErrorMessage: { ...ErrorMessage, Code: 400042 } }), '您尚未開通接待中心'],
  [refusal({ Message: '訊息', ErrorMessage }), '訊息'],
  [refusal({ ErrorMessage }), '說明'],
  [new TypeError('Failed to fetch'), '目前系統發生錯誤'],
])('explains the failed check-in %#', (error, text) => expect(checkInErrorText(error)).toContain(text))
