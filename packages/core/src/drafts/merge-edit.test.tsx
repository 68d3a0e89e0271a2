import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { mergeEdit, mergeSet } from './merge-edit.ts'
import { useMergedDraft } from './use-merged-draft.ts'

const agent = (id: string) => ({ type: 'agent', id })
const [a, b, c] = ['a', 'b', 'c'].map((id) => ({ id, name: id }))
const [renamedA, renamedB] = [a, b].map((entry) => ({ ...entry!, name: 'new' }))

it.each<[name: string, base: unknown, mine: unknown, theirs: unknown, merged: unknown]>([
  ['nothing of mine', { a: 1 }, { a: 1 }, { a: 2, b: 1 }, { a: 2, b: 1 }],
  ['another field', { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 1, b: 3 }, { a: 2, b: 3 }],
  ['the same field', { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }],
  ['nested fields', { in: { a: 1, b: 1 } }, { in: { a: 2, b: 1 } }, { in: { a: 1, b: 3 } }, { in: { a: 2, b: 3 } }],
  ['a renamed key, and a new one', { A: '1' }, { B: '1' }, { A: '1', C: '3' }, { B: '1', C: '3' }],
  ['a cleared field', { a: 1, b: 1 }, { a: undefined, b: 1 }, { a: 1, b: 2 }, { b: 2 }],
  ['a text that both add', {}, { a: 'mine' }, { a: 'theirs' }, { a: 'mine' }],
  ['fields called type and id', { id: 'a', KEY: 1 }, { id: 'b', KEY: 1 }, { id: 'a', KEY: 2 }, { id: 'b', KEY: 2 }],

  ['another assignee', { to: agent('1') }, { to: agent('2') }, { to: { type: 'squad', id: '1' } }, { to: agent('2') }],
  ['arguments', ['--model', '8'], ['--model', '8', '-v'], ['--model', '9'], ['--model', '8', '-v']],

  ['an entry each', [a, b], [renamedA, b], [a, renamedB, c], [renamedA, renamedB, c]],
  ['an entry that each adds', [a], [a, b], [a, c], [a, b, c]],
  ['an entry edited by me, in the order of the others', [a, b], [renamedA, b], [c, b, a], [c, b, renamedA]],
  ['entries that both have moved', [a, b], [b, a], [a, c, b], [b, a, c]],
  ['an entry removed by me', [a, b], [b], [a, renamedB], [renamedB]],
  ['an entry edited by me and removed by the others', [a, b], [renamedA, b], [b], [b, renamedA]],
])('merges %s', (_name, base, mine, theirs, merged) => {
  expect(mergeEdit(base, mine, theirs)).toStrictEqual(merged)
})

it.each([
  ['one removed, one added', 'ab', 'a', 'abc', 'ac'],
  ['one withdrawn, one added', 'ab', 'abc', 'b', 'bc'],
  ['both add the same', 'a', 'ab', 'cab', 'cab'],
  ['all removed', 'ab', '', 'abc', 'c'],
  ['one taken back', 'ab', 'ba', 'ab', 'ab'],
])('merges sets: %s', (_name, base, mine, theirs, merged) => {
  const entries = (letters: string) => letters.split('')
  expect(mergeSet(entries(base), entries(mine), entries(theirs)).join('')).toBe(merged)
})

const open = (first: Record<string, string>) => renderHook((saved: typeof first = first) => useMergedDraft(saved))

it('shows what others save in an open form, and after a save what was typed meanwhile', async () => {
  const { result, rerender, act } = await open({ name: 'Effort', unit: 'Days' })
  await act(() => result.current.edit((draft) => ({ ...draft, note: 'How long ' })))
  await rerender({ name: 'Effort', unit: 'Months' })
  const { promise: response, resolve } = Promise.withResolvers<void>()
  const send = vi.fn(() => response)
  let saving: Promise<void> | undefined
  await act(() => {
    saving = result.current.save(send)
  })
  expect(send).toHaveBeenCalledWith({ name: 'Effort', unit: 'Months', note: 'How long ' })
  await act(() => result.current.edit((draft) => ({ ...draft, name: 'Size' })))
  await rerender({ name: 'Effort', unit: 'Months', note: 'How long' })
  await act(async () => {
    resolve()
    await saving
  })
  expect(result.current).toMatchObject({ draft: { name: 'Size', unit: 'Months', note: 'How long' }, isEdited: true })
})

it('replaces its own version if the response to a save was lost, and follows others again after the next one', async () => {
  const { result, rerender, act } = await open({ HOST: 'a' })
  await act(() => result.current.edit(() => ({ HOST: 'a', TOKN: '1' })))
  await act(() => result.current.save(() => Promise.reject(new Error('lost'))).catch(() => {}))
  await act(() => result.current.edit(() => ({ HOST: 'a', TOKEN: '1' })))
  const stored = { HOST: 'a', TOKN: '1', THEIRS: '2' }
  const sent = { HOST: 'a', TOKEN: '1', THEIRS: '2' }
  const send = vi.fn(() => Promise.resolve())
  await act(() => result.current.save(send, () => Promise.resolve(stored)))
  expect(send).toHaveBeenCalledWith(sent)
  await rerender(sent)
  expect(result.current).toMatchObject({ draft: sent, isEdited: false })
  await rerender({ HOST: 'b' })
  expect(result.current.draft).toEqual({ HOST: 'b' })
})
