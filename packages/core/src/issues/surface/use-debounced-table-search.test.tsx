import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useDebouncedTableSearch } from './use-debounced-table-search.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('settles once typing has paused, and not for what is taken back', async () => {
  const { result, rerender, act } = await renderHook((text?: string) => useDebouncedTableSearch(text ?? ' first '))
  const wait = (time: number) => act(() => void vi.advanceTimersByTime(time))
  expect(result.current).toBe('first')
  await rerender('first word')
  await wait(200)
  await rerender('first')
  await wait(1000)
  expect(result.current).toBe('first')
  await rerender('second ')
  await wait(249)
  expect(result.current).toBe('first')
  await wait(1)
  expect(result.current).toBe('second')
})
