import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { useAppStore } from '@/backend/store/appStore'
import { useLoad } from './useLoad'

/** A fake server whose requests the test resolves manually, in any order. */
function server() {
  const calls: { answer: (text: string) => void; fail: () => void }[] = []
  const read = () =>
    new Promise<string>((answer, reject) => calls.push({ answer, fail: () => reject(new Error('no answer')) }))
  return { calls, read }
}

it('shows the latest answer only, whatever order they come in', async () => {
  const { calls, read } = server()
  const { data, waiting, load } = useLoad(read, '')
  void load()
  calls[1]?.answer('new')
  await flushPromises()
  calls[0]?.answer('old')
  await flushPromises()
  expect([data.value, waiting.value]).toEqual(['new', false])
})

it('counts a reading that breaks before anything was sent as failed', async () => {
  const { waiting, failure } = useLoad((): Promise<string> => {
    throw new Error('no community')
  }, '')
  await flushPromises()
  expect([waiting.value, failure.value]).toEqual([false, 'failed'])
})

it('keeps what it has when a later reading fails, and says why', async () => {
  const { calls, read } = server()
  const { data, failure, load } = useLoad(read, '')
  calls[0]?.answer('first')
  await flushPromises()
  void load()
  calls[1]?.fail()
  await flushPromises()
  expect([data.value, failure.value]).toEqual(['first', 'failed'])

  useAppStore().toggleOnLineType(0)
  void load()
  calls[2]?.fail()
  await flushPromises()
  expect(failure.value).toBe('offline')

  useAppStore().toggleOnLineType(1)
  void load()
  calls[3]?.answer('again')
  await flushPromises()
  expect([data.value, failure.value]).toEqual(['again', null])
})
