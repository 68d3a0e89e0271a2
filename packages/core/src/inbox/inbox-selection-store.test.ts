/*
 * Exercises the selection store directly through `getState`, without rendering a component. The
 * store is one module-wide object, so its state is reset before each test. The first three tests
 * run sequences of actions and check returned values and the resulting state. The last one goes
 * through the handler for a deleted issue, which has to clean both the query cache and the store.
 */
import { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { InboxItem } from '../types/inbox.ts'
import { onInboxIssueDeleted } from './cache/appliers.ts'
import { EMPTY_INBOX_FILTERS } from './filters/inbox-filters.ts'
import { INBOX_TRANSITION_TTL_MS, useInboxSelectionStore } from './inbox-selection-store.ts'
import { inboxKeys } from './keys.ts'

const store = useInboxSelectionStore
const WS = 'ws'
const row = (key: string) => ({ key, item: { id: key } as InboxItem, index: 0, filters: EMPTY_INBOX_FILTERS })
const heldKeys = () => Object.values(store.getState().heldRows).map(({ key }) => key)

// `true` replaces the whole state instead of merging. The actions survive this because the initial
// state contains them.
beforeEach(() => store.setState(store.getInitialState(), true))
afterEach(() => void vi.useRealTimers())

it('tells once how a row was reached, and only right after the move', () => {
  vi.useFakeTimers()
  const { recordTransition, consumeTransition } = store.getState()
  recordTransition(WS, 'a', 'next')
  expect(['b', 'a', 'a'].map((key) => consumeTransition(WS, key))).toEqual([null, 'next', null])
  recordTransition(WS, 'a', 'prev')
  vi.advanceTimersByTime(INBOX_TRANSITION_TTL_MS + 1)
  expect(consumeTransition(WS, 'a')).toBeNull()
  expect(store.getState().transitionByWorkspace).toEqual({})
})

it('holds the open row, but not one that the reader has left until it comes back', () => {
  const { holdRow, leaveRow, returnRow, releaseRows } = store.getState()
  const held = row('a')
  holdRow(WS, 'section', held)
  const before = store.getState()
  // The copy has the same four field values, so it counts as already held. A second `row('a')`
  // would carry a new `item` object and change the state.
  holdRow(WS, 'section', { ...held })
  releaseRows(WS, ['a'])
  expect(store.getState()).toBe(before)
  leaveRow(WS, 'a')
  holdRow(WS, 'section', held)
  expect(heldKeys()).toEqual([])
  returnRow(WS, 'a')
  expect(store.getState().returnedRowKeyByWorkspace).toEqual({ [WS]: 'a' })
  holdRow(WS, 'section', held)
  // Releasing matches the prefix `ws:`, so the row at `other:section` survives although no open
  // keys are given.
  holdRow('other', 'section', row('z'))
  releaseRows(WS, [])
  expect(heldKeys()).toEqual(['z'])
  expect(store.getState().returnedRowKeyByWorkspace).toEqual({})
})

it('lands the latest request only', () => {
  const { requestLanding, completeLanding } = store.getState()
  requestLanding('a')
  requestLanding('b')
  // The requests got the tokens 1 and 2, so completing 1 is ignored.
  completeLanding(1)
  expect(store.getState().landing).toEqual({ issueId: 'b', token: 2, landed: false })
  completeLanding(2)
  expect(store.getState().landing?.landed).toBe(true)
})

it('forgets the rows of a deleted issue, in the lists too', async () => {
  const cache = new QueryClient()
  const { holdRow, recordLastCleared } = store.getState()
  cache.setQueryData(inboxKeys.list(WS), [
    { id: '1', issue_id: 'a' },
    { id: '2', issue_id: null },
  ])
  holdRow(WS, 'section', row('a'))
  recordLastCleared(WS, { kind: 'batch_archived', key: 'a', clearedAt: 0, count: 1, itemIds: ['1'] })
  await onInboxIssueDeleted(cache, WS, 'a')
  expect(cache.getQueryData(inboxKeys.list(WS))).toEqual([{ id: '2', issue_id: null }])
  expect([heldKeys(), store.getState().lastClearedByWorkspace]).toEqual([[], {}])
})
