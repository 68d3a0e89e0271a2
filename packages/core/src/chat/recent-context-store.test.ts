import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { selectRecentContexts, useRecentContextStore } from './recent-context-store.ts'

const { recordVisit, forgetContext, pruneWorkspaces } = useRecentContextStore.getState()
const recent = (ws: string) => selectRecentContexts(ws)(useRecentContextStore.getState())
const visit = (ws: string, id: string, label = id) => {
  vi.advanceTimersByTime(1000)
  recordVisit(ws, { type: 'issue', id, label })
}

beforeEach(() => {
  vi.useFakeTimers()
  useRecentContextStore.setState({ byWorkspace: {} })
})
afterEach(() => void vi.useRealTimers())

it('keeps the latest snapshot of each of the last twenty', () => {
  for (let id = 0; id <= 20; id += 1) visit('w', `${id}`)
  visit('w', '5', 'renamed')
  recordVisit('w', { type: 'project', id: '5', label: 'Project' })
  expect(recent('w')).toHaveLength(20)
  expect(recent('w').slice(0, 3)).toMatchObject([{ label: 'Project' }, { label: 'renamed' }, { id: '20' }])
  expect(recent('w').filter(({ id }) => id === '5')).toHaveLength(2)
})

it('drops the workspace that was visited longest ago', () => {
  for (let ws = 0; ws < 50; ws += 1) visit(`w${ws}`, 'a')
  visit('w0', 'b')
  visit('new', 'a')
  expect([recent('w0').length, recent('w1').length, recent('new').length]).toEqual([2, 0, 1])
})

it('forgets, and changes nothing for what it does not hold', () => {
  visit('w', 'a')
  visit('x', 'a')
  const before = useRecentContextStore.getState()
  forgetContext('w', { type: 'project', id: 'a' })
  forgetContext('y', { type: 'issue', id: 'a' })
  pruneWorkspaces(['w', 'x'])
  expect(useRecentContextStore.getState()).toBe(before)
  forgetContext('w', { type: 'issue', id: 'a' })
  expect(Object.keys(useRecentContextStore.getState().byWorkspace)).toEqual(['x'])
  pruneWorkspaces([])
  expect(recent('x')).toEqual([])
  expect(recent('x')).toBe(recent('w'))
})
