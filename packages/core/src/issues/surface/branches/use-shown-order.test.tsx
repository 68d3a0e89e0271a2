import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { makeIssue } from '../../testing/fake-api.ts'
import { useShownOrder } from './use-shown-order.ts'

it('keeps the order of the rows until another sort is chosen and its issues have loaded', async () => {
  const { result, rerender } = await renderHook(
    ({ ids, choice }: { ids: string; choice: unknown } = { ids: 'abc', choice: undefined }) =>
      useShownOrder(
        Array.from(ids, (id) => makeIssue({ id })),
        choice,
      ),
  )
  const shown = () => result.current.map(({ id }) => id).join('')
  expect(shown()).toBe('abc')
  for (const [ids, choice, expected] of [
    ['cab', 'by date', 'cab'], // the list has been refetched for the first time
    ['bca', undefined, 'cab'],
    ['bcad', 'by date', 'cadb'],
    ['bcad', undefined, 'cadb'], // the list for another choice is loading
    ['abcd', 'by title', 'abcd'],
  ] as const) {
    await rerender({ ids, choice })
    expect(shown()).toBe(expected)
  }
})
