import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { agentTaskSnapshotOptions } from '../agents/agent-lists.ts'
import { deriveIssueSurfaceActivity } from '../agents/issue-tasks.ts'
import type { InboxItem } from '../types/inbox.ts'
import type { AgentTask } from '../types/task.ts'
import { filterInboxItems } from './filters/filter-inbox-items.ts'
import { inboxIssueFieldsSupport, inboxPriorityFilterSupport } from './filters/filter-support.ts'
import { useInboxFilters } from './filters/inbox-filter-store.ts'
import {
  effectiveInboxFilters,
  inboxFilterCount,
  type InboxFilterSupport,
  type InboxFilters,
} from './filters/inbox-filters.ts'
import { inboxListOptions } from './inbox-list.ts'
import { useInboxSelectionStore } from './inbox-selection-store.ts'
import type { KeptInboxRow } from './kept/keep-open-row.ts'
import { useKeptOpenInboxRow } from './kept/use-kept-open-row.ts'
import { EMPTY_INBOX, INBOX_SECTION_LIST, inboxListLoad, type InboxListLoad } from './section-list.ts'

export interface FilteredInboxRows {
  /** One row for each issue, newest first, including the open row that is kept in place. */
  rows: readonly InboxItem[]
  kept: KeptInboxRow | null
  load: InboxListLoad
  retry: () => void
  isFetching: boolean
  /** All live notifications, unfiltered. */
  notifications: readonly InboxItem[]
  filters: InboxFilters
  filtered: boolean
  priorityFilterSupport: InboxFilterSupport
  issueFieldsSupport: InboxFilterSupport
  /** Issues with an active agent run. */
  activeIssueIds: ReadonlySet<string>
}

const nobody: ReadonlySet<string> = new Set()
const activeIdsByTasks = new WeakMap<readonly AgentTask[], ReadonlySet<string>>()

/** The issues with an active agent run, computed only once for each list of runs. */
function activeIssueIdsOf(tasks: readonly AgentTask[] | undefined): ReadonlySet<string> {
  if (!tasks) return nobody
  const ids = activeIdsByTasks.get(tasks) ?? new Set(deriveIssueSurfaceActivity(tasks).activityByIssueId.keys())
  activeIdsByTasks.set(tasks, ids)
  return ids
}

interface Filtered {
  inputs: readonly unknown[]
  rows: InboxItem[]
}
const latest = new Map<string, Filtered>()
const MINUTE_MS = 60_000

/**
 * The section, the page and the action bar show the same rows, so the result is shared by all three. Unchanged rows
 * keep their identity, so that only the others rerender.
 */
function filterOnce(
  ws: string,
  notifications: readonly InboxItem[],
  filters: InboxFilters,
  activeIssueIds: ReadonlySet<string>,
  openKey: string | null,
  returnedKey: string | undefined,
): InboxItem[] {
  // Includes the current minute, because "today" and the end of a snooze depend on the time.
  const inputs = [notifications, filters, activeIssueIds, openKey, returnedKey, Math.floor(Date.now() / MINUTE_MS)]
  const held = latest.get(ws)
  if (held?.inputs.every((input, index) => input === inputs[index])) return held.rows
  const before = new Map(held?.rows.map((row) => [row.id, row]))
  const rows = filterInboxItems(notifications, filters, {
    activeIssueIds,
    pinnedUnreadKey: openKey,
    pinnedAgentKey: openKey,
    returnedKey,
  }).map((row) => replaceEqualDeep(before.get(row.id), row))
  latest.set(ws, { inputs, rows })
  return rows
}

/** The live inbox as the work panel lists it. `openKey` is the row that is open beside the list. */
export function useFilteredInboxRows(ws: string, openKey: string | null, enabled = true): FilteredInboxRows {
  const isEnabled = enabled && ws !== ''
  const list = useQuery({ ...inboxListOptions(ws), enabled: isEnabled })
  const { data: tasks } = useQuery({ ...agentTaskSnapshotOptions(ws), enabled: isEnabled })
  const notifications = (isEnabled ? list.data : undefined) ?? EMPTY_INBOX
  const support = useMemo(
    () => ({
      priority: inboxPriorityFilterSupport(notifications),
      issueFields: inboxIssueFieldsSupport(notifications),
    }),
    [notifications],
  )
  const filters = effectiveInboxFilters(useInboxFilters(ws), support)
  const activeIssueIds = activeIssueIdsOf(tasks)
  // Only these two dimensions treat the open row differently. Without them, opening a row needs no new filtering.
  const pinnedKey = filters.unreadOnly || filters.agent ? openKey : null
  const returnedKey = useInboxSelectionStore((state) => state.returnedRowKeyByWorkspace[ws])
  const agentIssueIds = filters.agent ? activeIssueIds : nobody
  const shownRows = filterOnce(ws, notifications, filters, agentIssueIds, pinnedKey, returnedKey)
  const { rows, kept } = useKeptOpenInboxRow(
    ws,
    INBOX_SECTION_LIST,
    shownRows,
    notifications,
    openKey,
    filters,
    isEnabled,
  )
  const { refetch } = list
  return {
    rows,
    kept,
    load: inboxListLoad(list),
    retry: () => void refetch(),
    isFetching: list.isFetching,
    notifications,
    filters,
    filtered: inboxFilterCount(filters) > 0,
    priorityFilterSupport: support.priority,
    issueFieldsSupport: support.issueFields,
    activeIssueIds,
  }
}
