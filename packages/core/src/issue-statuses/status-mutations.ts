import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { IssueStatusInput } from '../api/endpoints/workflows.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import type { IssueStatus, IssueStatusCategory } from '../types/issue.ts'
import { catalogChange, useCatalogCache, withFields } from './catalog-cache.ts'

// The server sends an event for each change, also to this window, so the list is refetched only after a failure.

export function useCreateIssueStatus() {
  const { insertEntry, invalidate } = useCatalogCache()
  return useWorkspaceMutation({
    mutationFn: (status: IssueStatusInput & { name: string; category: IssueStatusCategory }) =>
      createListed('createIssueStatus', [status], async (here) => (await here.listIssueStatuses()).statuses),
    onSuccess: insertEntry,
    onError: invalidate,
  })
}

/** Archives a status. Not optimistic, because the server refuses to archive built-in statuses and those in use. */
export function useArchiveIssueStatus() {
  const { patchEntry, invalidate } = useCatalogCache()
  return useWorkspaceMutation({
    mutationFn: (id: string) => api.archiveIssueStatus(id),
    onSuccess: ({ id, archived_at }) => patchEntry(id, { archived_at }),
    onError: invalidate,
  })
}

/** An optimistic write of statuses. */
function useOptimisticWrite<Variables>(
  write: (variables: Variables) => Promise<unknown>,
  change: (variables: Variables) => (statuses: IssueStatus[]) => IssueStatus[],
) {
  const { client, listKey } = useCatalogCache()
  return useWorkspaceMutation({
    mutationFn: write,
    onMutate: (variables) => beginEntryWrite(client, listKey, catalogChange(change(variables))),
    onError: (_error, _variables, held) => held?.undo(),
    onSettled: (_answer, _error, _variables, held) => held?.end(),
  })
}

export const useUpdateIssueStatus = () =>
  useOptimisticWrite(
    ({ id, ...fields }: IssueStatusInput & { id: string }) => api.updateIssueStatus(id, fields),
    ({ id, ...fields }) => withFields(id, fields),
  )

export interface StatusOrder {
  category: IssueStatusCategory
  /** All statuses of the category, except archived ones. */
  ordered: Pick<IssueStatus, 'id'>[]
}

export const useReorderIssueStatuses = () =>
  useOptimisticWrite(
    ({ category, ordered }: StatusOrder) => {
      const ids = ordered.map(({ id }) => id)
      return api.reorderIssueStatuses(category, ids, true)
    },
    ({ ordered }) => {
      const positions = new Map(ordered.map(({ id }, at) => [id, at + 1]))
      return (statuses) => statuses.map((entry) => ({ ...entry, position: positions.get(entry.id) ?? entry.position }))
    },
  )
