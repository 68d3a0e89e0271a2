import { beforeEach, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { holdKeysForNextField } from './held-keys.ts'

let comment: HTMLTextAreaElement
beforeEach(() => {
  comment = document.createElement('textarea')
  document.body.append(comment)
  comment.focus()
  return () => document.body.replaceChildren()
})

it('types into a field that appears later what was pressed until then', async () => {
  holdKeysForNextField()
  await userEvent.keyboard('Rain')
  const title = document.createElement('input')
  title.value = 'Untitled'
  document.body.append(title)
  title.focus()
  title.select()
  await userEvent.keyboard(' gauge')
  expect([title.value, comment.value]).toEqual(['Rain gauge', ''])
})

it.each([
  { way: 'creating it has failed', end: async (drop: () => void) => drop() },
  { way: 'the person clicks elsewhere', end: () => userEvent.click(comment) },
])('leaves the keys to the focused field once $way', async ({ end }) => {
  const drop = holdKeysForNextField()
  await userEvent.keyboard('Rain')
  await end(drop)
  await userEvent.keyboard('gauge')
  expect(comment.value).toBe('gauge')
})
