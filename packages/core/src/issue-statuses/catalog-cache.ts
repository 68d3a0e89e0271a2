import { useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { refresh, writeEntry } from '../cache/entries.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { IssueStatus } from '../types/issue.ts'
import { issueStatusKeys } from './keys.ts'
import type { IssueStatusList } from './status-list.ts'
import { compareIssueStatusEntries } from './status-order.ts'

/** Updates the cached statuses and sorts them again. If `change` returns the same list, nothing is written. */
export const catalogChange =
  (change: (statuses: IssueStatus[]) => IssueStatus[], added = 0) =>
  (held: IssueStatusList | undefined): IssueStatusList | undefined => {
    const statuses = held && change(held.statuses)
    if (!statuses || statuses === held.statuses) return held
    return { ...held, statuses: statuses.toSorted(compareIssueStatusEntries), total: held.total + added }
  }

export const withFields = (id: string, fields: Partial<IssueStatus>) => (statuses: IssueStatus[]) => {
  const at = statuses.findIndex((entry) => entry.id === id)
  return at === -1 ? statuses : statuses.with(at, { ...statuses[at]!, ...fields })
}

/**
 * The cached statuses of the current workspace. Writes change single fields instead of storing whole responses, so that
 * they stay correct if a newer list arrives before or after them.
 */
export function useCatalogCache() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useMemo(() => {
    const listKey = issueStatusKeys.list(ws)
    return {
      client,
      listKey,
      insertEntry: (entry: IssueStatus) => {
        const insert = (statuses: IssueStatus[]) =>
          !entry.id || statuses.some(({ id }) => id === entry.id) ? statuses : [...statuses, entry]
        writeEntry(client, listKey, catalogChange(insert, 1))
      },
      patchEntry: (id: string, fields: Partial<IssueStatus>) =>
        writeEntry(client, listKey, catalogChange(withFields(id, fields))),
      invalidate: () => refresh(client, issueStatusKeys.all(ws)),
    }
  }, [client, ws])
}
