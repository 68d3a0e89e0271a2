import { beforeEach, expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { holdKeysDuring, holdKeysForNextField } from './held-keys.ts'

let comment: HTMLTextAreaElement
beforeEach(() => {
  comment = document.createElement('textarea')
  document.body.append(comment)
  comment.focus()
  return () => document.body.replaceChildren()
})

function showField(type: 'input' | 'textarea' = 'input') {
  const field = document.createElement(type)
  field.value = 'Untitled'
  document.body.append(field)
  field.focus()
  field.select()
  return field
}

it('types into a field that appears later what was pressed until then', async () => {
  // The keys are held for two seconds only, and typing can take longer on a slow machine.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  holdKeysForNextField()
  await userEvent.keyboard('Rain')
  vi.useRealTimers()
  const title = showField()
  await userEvent.keyboard(' gauge')
  expect([title.value, comment.value]).toEqual(['Rain gauge', ''])
})

it('holds the keys for as long as a request takes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { promise, resolve } = Promise.withResolvers<string>()
  const result = holdKeysDuring(promise)
  await userEvent.keyboard('Rain')
  vi.advanceTimersByTime(60_000)
  vi.useRealTimers()
  await userEvent.keyboard(' gauge')
  resolve('id')
  expect(await result).toBe('id')
  const title = showField()
  await vi.waitFor(() => expect([title.value, comment.value]).toEqual(['Rain gauge', '']))
})

it('presses Enter in its place, also when it goes on to another field', async () => {
  const { promise, resolve } = Promise.withResolvers<void>()
  const request = holdKeysDuring(promise)
  await userEvent.keyboard('Rain gauge{Enter}On the roof{Enter}of the barn')
  resolve()
  await request
  const title = document.createElement('input')
  let text: HTMLTextAreaElement | undefined
  title.addEventListener('keydown', ({ key }) => {
    if (key !== 'Enter') return
    text = showField('textarea') as HTMLTextAreaElement
  })
  document.body.append(title)
  title.focus()
  await vi.waitFor(() => expect(text?.value).toBe('On the roof\nof the barn'))
  expect(title.value).toBe('Rain gauge')
})

it.each([
  { way: 'the request has failed', end: async (fail: () => void) => fail() },
  { way: 'the person clicks elsewhere', end: () => userEvent.click(comment) },
  { way: 'the person presses Escape, because nothing happens', end: () => userEvent.keyboard('{Escape}') },
])('leaves the keys to the focused field once $way', async ({ end }) => {
  const { promise, reject } = Promise.withResolvers<void>()
  const result = holdKeysDuring(promise).catch(() => {})
  await userEvent.keyboard('Rain')
  await end(reject)
  await userEvent.keyboard('gauge')
  expect(comment.value).toBe('gauge')
  reject()
  await result
})
