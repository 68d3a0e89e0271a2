import type { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createQueryClient } from '../../platform/query-client.ts'
import { issueKeys } from '../keys.ts'
import { onIssueLabelsChanged, onIssuePropertiesChanged, onIssueUpdated } from '../realtime/appliers.ts'
import { makeIssue } from '../testing/fake-api.ts'

const WS = 'ws'
const windowOf = (filter: Record<string, unknown>, sort_by?: string) =>
  issueKeys.flat(WS, 'workspace', filter, { sort_by })
const windows = {
  plain: windowOf({}),
  'by title': windowOf({}, 'title'),
  'by activity': windowOf({}, 'last_activity'),
  'by a property': windowOf({}, 'property:size'),
  'of a property': windowOf({ properties: { size: ['2'] } }),
  'of a label': windowOf({ label_ids: ['bug'] }),
  'of a status': windowOf({ statuses: ['todo'] }),
}

let cache: QueryClient
beforeEach(() => {
  cache = createQueryClient()
  cache.setQueryData(issueKeys.detail(WS, 'a'), makeIssue({ id: 'a', revision: 1 }))
  for (const key of Object.values(windows)) cache.setQueryData(key, { pages: [] })
})
afterEach(() => cache.clear())

it.each<{ what: string; happens: () => void; stale: (keyof typeof windows)[] }>([
  {
    what: 'a property',
    happens: () => onIssuePropertiesChanged(cache, WS, 'a', { size: 2 }, 2),
    stale: ['by activity', 'by a property', 'of a property'],
  },
  {
    what: 'a label',
    happens: () => onIssueLabelsChanged(cache, WS, 'a', [], 2),
    stale: ['by activity', 'of a label'],
  },
  {
    what: 'a title',
    happens: () => onIssueUpdated(cache, WS, { id: 'a', title: 'New', revision: 2 }),
    stale: ['by title', 'by activity'],
  },
  {
    what: 'a status',
    happens: () => onIssueUpdated(cache, WS, { id: 'a', status: 'done', revision: 2 }),
    stale: ['by activity', 'of a status'],
  },
  {
    what: 'an event that arrives late',
    happens() {
      cache.setQueryData(issueKeys.detail(WS, 'a'), makeIssue({ id: 'a', revision: 3 }))
      onIssueUpdated(cache, WS, { id: 'a', title: 'Old', status: 'done', revision: 2 })
    },
    stale: [],
  },
])('$what has only those windows read again that depend on it', ({ happens, stale }) => {
  happens()
  const isStale = (name: string) => cache.getQueryState(windows[name as keyof typeof windows])?.isInvalidated
  expect(Object.keys(windows).filter(isStale)).toEqual(stale)
})
