/*
 * Checks that a rejected clipboard write becomes false instead of an error.
 */
import { expect, it, vi } from 'vitest'
import { copyText } from './clipboard'

/**
 * Hoisted, because `vi.mock` runs before the imports and needs it.
 */
const write = vi.hoisted(() => vi.fn())
vi.mock('@capacitor/clipboard', () => ({ Clipboard: { write } }))

it('tells whether the text was copied', async () => {
  write.mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error('denied'))
  expect([await copyText('8220'), await copyText('8220')]).toEqual([true, false])
  expect(write).toHaveBeenCalledWith({ string: '8220' })
})
