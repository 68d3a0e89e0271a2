import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { mergeEdit } from './merge-edit.ts'
import { useMergedDraft } from './use-merged-draft.ts'

const option = (id: string, name = id) => ({ id, name })
const agent = (id: string) => ({ type: 'agent', id })

it.each<[name: string, base: unknown, mine: unknown, theirs: unknown, merged: unknown]>([
  ['nothing of mine', { a: 1 }, { a: 1 }, { a: 2, b: 1 }, { a: 2, b: 1 }],
  ['another field', { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 1, b: 3 }, { a: 2, b: 3 }],
  ['the same field', { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }],
  ['nested fields', { in: { a: 1, b: 1 } }, { in: { a: 2, b: 1 } }, { in: { a: 1, b: 3 } }, { in: { a: 2, b: 3 } }],
  ['a renamed key, and a new one', { A: '1' }, { B: '1' }, { A: '1', C: '3' }, { B: '1', C: '3' }],
  ['a renamed key whose value they change', { A: '1' }, { B: '1' }, { A: '2' }, { A: '2', B: '1' }],
  ['a cleared field', { a: 1, b: 1 }, { a: undefined, b: 1 }, { a: 1, b: 2 }, { b: 2 }],
  ['a missing field and an undefined one', { a: 1 }, { a: 1, b: undefined }, { a: 2 }, { a: 2 }],
  ['a text that both add', {}, { a: 'mine' }, { a: 'theirs' }, { a: 'mine' }],
  ['another kind of assignee', { to: agent('1') }, { to: agent('2') }, { to: { type: 'none' } }, { to: agent('2') }],

  ['one removed, one added', ['a', 'b'], ['a'], ['a', 'b', 'c'], ['a', 'c']],
  ['one withdrawn, one added', ['a', 'b'], ['a', 'b', 'c'], ['b'], ['b', 'c']],
  ['both add', ['a'], ['a', 'mine'], ['a', 'theirs'], ['a', 'mine', 'theirs']],
  ['both add the same', ['a'], ['a', 'b'], ['c', 'a', 'b'], ['c', 'a', 'b']],
  ['moved by me, added by them', ['a', 'b'], ['b', 'a'], ['a', 'x', 'b'], ['b', 'a', 'x']],
  ['moved by them, added by me', ['a', 'b'], ['a', 'b', 'x'], ['b', 'a'], ['b', 'x', 'a']],
  ['all removed', ['a', 'b'], [], ['a', 'b', 'c'], ['c']],
  ['repeated entries', ['-a', '1', '-a', '2'], ['-a', '1'], ['-a', '1', '-a', '2', '-b'], ['-a', '1', '-b']],

  ['removed by me, edited by them', [option('1')], [], [option('1', 'new')], [option('1', 'new')]],
  ['edited by me, removed by them', [option('1')], [option('1', 'new')], [], [option('1', 'new')]],
  [
    'an entry each',
    [option('1'), option('2')],
    [option('1', 'x'), option('2')],
    [option('1'), option('2', 'y'), option('3')],
    [option('1', 'x'), option('2', 'y'), option('3')],
  ],
])('merges %s', (_name, base, mine, theirs, merged) => {
  expect(mergeEdit(base, mine, theirs)).toStrictEqual(merged)
})

it('shows what others save in an open form, and after a save what was typed meanwhile', async () => {
  const first = { name: 'Effort', note: '', options: ['Days'] }
  const { result, rerender, act } = await renderHook((saved: typeof first = first) => useMergedDraft(saved))
  await act(() => result.current.edit((draft) => ({ ...draft, note: 'How long ' })))
  await rerender({ ...first, options: ['Days', 'Months'] })
  const { draft: sent, settle } = result.current
  expect(sent).toEqual({ name: 'Effort', note: 'How long ', options: ['Days', 'Months'] })

  await act(() => result.current.edit((draft) => ({ ...draft, name: 'Size' })))
  await rerender({ ...sent, note: 'How long' })
  await act(() => settle(sent))
  expect(result.current).toMatchObject({ draft: { name: 'Size', note: 'How long' }, isEdited: true })
  await act(() => result.current.edit(() => first))
  await rerender(first)
  expect(result.current.isEdited).toBe(false)
})

it('follows others again after a save', async () => {
  const first = { name: 'Effort', options: ['Days'] }
  const { result, rerender, act } = await renderHook((saved: typeof first = first) => useMergedDraft(saved))
  await act(() => result.current.edit((draft) => ({ ...draft, name: 'Size' })))
  await rerender({ ...first, options: ['Days', 'Months'] })
  const { draft: sent, settle } = result.current
  await rerender(sent)
  await act(() => settle(sent))
  expect(result.current).toMatchObject({ draft: sent, isEdited: false })
  const theirs = { name: 'Time', options: ['Days'] }
  await rerender(theirs)
  expect(result.current.draft).toEqual(theirs)
})
