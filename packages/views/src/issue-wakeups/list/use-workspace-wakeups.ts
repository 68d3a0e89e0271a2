import { useDisableWorkspaceWakeups } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import {
  wakeupCountsOptions,
  workspaceWakeupsInfiniteOptions,
  type WorkspaceWakeupFilters,
} from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { WorkspaceWakeup } from '@quorvel/core/types/wakeup.ts'
import { useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'

const initialFilters: WorkspaceWakeupFilters = {
  scope: 'active',
  kind: 'all',
  source: '',
  search: '',
  agent_id: '',
  limit: 50,
}

/** Built-in rules have no id of their own. Their keys can't equal the id of a rule. */
export const rowId = ({ id, source, issue_id }: WorkspaceWakeup): string =>
  source === 'system' ? `system:${issue_id}` : id

export const isSelectableRow = ({ enabled, can_manage, source }: WorkspaceWakeup): boolean =>
  enabled && can_manage === true && source !== 'system'

/** Data and state of the workspace's wakeups page. */
export function useWorkspaceWakeups() {
  const ws = useWorkspaceId()
  const [filters, setFilters] = useState(initialFilters)
  const [selectedIds, setSelectedIds] = useState<Set<string>>(() => new Set())
  const [result, setResult] = useState<{ failed: string[]; succeeded: number }>()
  const list = useInfiniteQuery(workspaceWakeupsInfiniteOptions(ws, filters))
  const batch = useDisableWorkspaceWakeups(ws)
  const first = list.data?.pages[0]
  // When rules are added or removed between requests, a later page can repeat a row of an earlier one.
  const rows = useMemo(() => {
    const seen = new Map<string, WorkspaceWakeup>()
    for (const { items } of list.data?.pages ?? [])
      for (const row of items) if (!seen.has(rowId(row))) seen.set(rowId(row), row)
    return [...seen.values()]
  }, [list.data])
  const paused = useQuery({ ...wakeupCountsOptions(ws), enabled: ws !== '' && (first?.counts['paused'] ?? 0) > 0 })

  const activeFilters = [filters.kind !== 'all', filters.source !== '', filters.agent_id !== ''].filter(Boolean).length
  return {
    list,
    rows,
    first,
    latestPaused: paused.data?.items[0],
    filters,
    activeFilters,
    /** Does nothing during a batch, whose rows must stay in view. */
    changeFilters: (changes: Partial<WorkspaceWakeupFilters>) => {
      if (batch.isPending) return
      setFilters((before) => ({ ...before, ...changes }))
      setSelectedIds(new Set())
      setResult(undefined)
    },
    selectedIds,
    select: (ids: Set<string>) => !batch.isPending && setSelectedIds(ids),
    picked: rows.filter((row) => isSelectableRow(row) && selectedIds.has(row.id)),
    isBusy: batch.isPending,
    result,
    /** Rules that couldn't be disabled stay selected, so that the person can try again. */
    disable: async (chosen: readonly WorkspaceWakeup[]) => {
      const outcome = await batch.mutateAsync(chosen)
      setResult(outcome)
      setSelectedIds(new Set(outcome.failed))
    },
  }
}
