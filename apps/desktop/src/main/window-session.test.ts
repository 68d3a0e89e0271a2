/*
 * Checks the timing of window session saves with fake timers, so no test waits for the real delay.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createWindowSession } from './window-session.ts'
import type { WindowState } from './window-state.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('writes a burst of changes once, nothing without windows, and nothing after the application quit', () => {
  let open: WindowState[] = [{ x: 1 }]
  const written: WindowState[][] = []
  const session = createWindowSession({ states: () => open, write: (states) => written.push(states) })

  session.scheduleWindowSessionSave()
  // One millisecond short of the 400 ms delay. The next request restarts the delay, so 798 ms pass
  // without a write.
  vi.advanceTimersByTime(399)
  open = [{ x: 2 }]
  session.scheduleWindowSessionSave()
  vi.advanceTimersByTime(399)
  expect(written).toEqual([])
  vi.advanceTimersByTime(1)
  // The states are read when the timer fires, so the burst yields the latest one.
  expect(written).toEqual([[{ x: 2 }]])

  session.scheduleWindowSessionSave()
  // The direct save cancels the pending one: two writes in total, not three.
  session.saveWindowSession()
  vi.runAllTimers()
  expect(written).toHaveLength(2)

  open = []
  session.saveWindowSession()
  expect(written).toHaveLength(2)

  open = [{ x: 3 }, { x: 4 }]
  session.freezeWindowSession()
  open = [{ x: 4 }]
  session.saveWindowSession()
  session.scheduleWindowSessionSave()
  session.freezeWindowSession()
  expect(vi.getTimerCount()).toBe(0)
  // The freeze wrote both windows, and the later calls added nothing.
  expect(written.slice(2)).toEqual([[{ x: 3 }, { x: 4 }]])
})
