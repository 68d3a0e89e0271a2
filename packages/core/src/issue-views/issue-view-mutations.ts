import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { isAdminRole } from '../agents/permissions.ts'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { IssueView, IssueViewInput } from '../api/endpoints/views.ts'
import { saveOnce } from '../api/save-once.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { entriesUnder } from '../cache/entries-under.ts'
import { issueViewKeys } from '../issues/side-keys.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import type { MemberRole } from '../types/workspace.ts'

type Views = readonly IssueView[]

/** Changes all cached lists of views. Lists that aren't cached stay uncached. */
function changeLists(cache: QueryClient, ws: string, change: (held: Views) => Views): void {
  for (const { queryKey } of entriesUnder(cache, issueViewKeys.all(ws)))
    writeEntry<Views>(cache, queryKey, (held) => held && change(held))
}

/** Adds the new view to the cached lists as soon as the server has responded, so that it can be opened at once. */
export function useCreateIssueView(wsId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation({
    mutationFn: (view: IssueViewInput) => createListed('createIssueView', [view], (here) => here.listIssueViews(view)),
    onSuccess(created) {
      if (!created) return
      const add = (held?: Views) => held && (held.some(({ id }) => id === created.id) ? held : [...held, created])
      writeEntry<Views>(cache, issueViewKeys.list(wsId, created), add)
      writeEntry<Views>(cache, issueViewKeys.everywhere(wsId), add)
    },
    onSettled: () => refresh(cache, issueViewKeys.all(wsId)),
  })
}

export type IssueViewUpdate = Partial<Pick<IssueView, 'name' | 'scope_variant' | 'visibility' | 'query' | 'display'>> &
  Pick<IssueView, 'id'> & { expected_revision: number }

/** The new revisions after this window's own updates, by the id and the previous revision of the view. */
const ownRevisions = new WeakMap<QueryClient, Map<string, number>>()

/**
 * Saves changes to a view. Fails with a 409 if somebody else has changed the view since `expected_revision`. Updates
 * run one after another, so that each can expect the revision that the previous one has created.
 */
export function useUpdateIssueView(wsId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation({
    scope: { id: `issue-views:${wsId}` },
    async mutationFn({ id, expected_revision: revision, ...change }: IssueViewUpdate) {
      const revisions = ownRevisions.get(cache) ?? new Map<string, number>()
      ownRevisions.set(cache, revisions)
      const latest = (known: number): number => {
        const next = revisions.get(`${id} ${known}`)
        return next === undefined ? known : latest(next)
      }
      const expected_revision = latest(revision)
      const here = api.here()
      const saved = await saveOnce(
        change,
        () => here.updateIssueView(id, { ...change, expected_revision }),
        async () => (await here.listIssueViews({ scope_type: 'all' })).find((view) => view.id === id),
      )
      if (saved && saved.revision > expected_revision) revisions.set(`${id} ${expected_revision}`, saved.revision)
      return saved
    },
    // The next save needs the new revision, and may be sent before the lists have been refetched.
    onSuccess(saved) {
      if (!saved) return
      changeLists(cache, wsId, (held) =>
        held.map((view) => (view.id === saved.id && view.revision <= saved.revision ? saved : view)),
      )
    },
    onSettled: () => refresh(cache, issueViewKeys.all(wsId)),
  })
}

export function useDeleteIssueView(wsId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation({
    mutationFn: (id: string) => api.deleteIssueView(id),
    onSuccess: (_answer, id) => changeLists(cache, wsId, (held) => held.filter((view) => view.id !== id)),
    onSettled: () => refresh(cache, issueViewKeys.all(wsId)),
  })
}

/** Whether the person can rename, share or delete a view. The server enforces the same rule. */
export const canManageIssueView = (
  { owner_id, visibility }: Pick<IssueView, 'owner_id' | 'visibility'>,
  userId: string | null,
  role: MemberRole | null,
): boolean => userId !== null && (owner_id === userId || (visibility === 'workspace' && isAdminRole(role)))
