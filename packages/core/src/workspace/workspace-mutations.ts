/*
 * React hooks that create, leave, delete and pin workspaces on the server and bring the cached
 * workspace list in line with the outcome. Leaving and deleting refetch the list whether or not
 * the request succeeded, while creating refetches it only after an error. Pinning changes the list
 * first and takes the change back on failure. Deleting also marks the workspace as pending before
 * the request goes out.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query'
import { hasStatus } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { clearWorkspaceStorage, defaultStorage } from '../platform/storage.ts'
import { forgetLocalSearchIndex } from '../search/local-index.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'
import { sortWorkspaces } from './workspace-list.ts'
import { markWorkspaceDeletePending, unmarkWorkspaceDeletePending } from './workspace-loss.ts'

/** Creates a workspace and adds it to the end of the cached list, because new workspaces are never pinned. */
export function useCreateWorkspace() {
  const client = useQueryClient()
  return useMutation({
    mutationFn: (workspace: Parameters<typeof api.createWorkspace>[0]) =>
      createListed('createWorkspace', [workspace], (here) => here.listWorkspaces()),
    // Filtering by id first keeps the workspace from appearing twice if a refetch has already put
    // it in the list.
    onSuccess: (created) =>
      writeEntry<Workspace[]>(client, workspaceKeys.list(), (held = []) => [
        ...held.filter(({ id }) => id !== created.id),
        created,
      ]),
    // A request can fail after the server has created the workspace, so the list is fetched again.
    onError: () => refresh(client, workspaceKeys.list()),
  })
}

/** Whether creating or renaming a workspace failed because another one already uses the URL. */
export const isWorkspaceSlugConflict = (error: unknown): boolean => hasStatus(error, 409)

export function useLeaveWorkspace() {
  const client = useQueryClient()
  return useMutation({
    mutationFn: (ws: string) => api.leaveWorkspace(ws),
    onSuccess: (_answer, ws) => forgetLocalSearchIndex(ws),
    onSettled: () => refresh(client, workspaceKeys.list()),
  })
}

export function useDeleteWorkspace() {
  const client = useQueryClient()
  return useMutation({
    mutationFn: (ws: string) => api.deleteWorkspace(ws),
    onMutate(ws) {
      markWorkspaceDeletePending(ws)
      // `onSuccess` needs the slug, because storage is cleared by slug and the mutation only
      // receives the id. Without a cached list the slug is undefined, and that step is skipped.
      return { slug: client.getQueryData<Workspace[]>(workspaceKeys.list())?.find(({ id }) => id === ws)?.slug }
    },
    onSuccess(_answer, ws, { slug }) {
      if (slug) clearWorkspaceStorage(defaultStorage, slug)
      forgetLocalSearchIndex(ws)
    },
    // Only a failure removes the mark. After a success it stays, so late events about this
    // workspace can still be recognized.
    onError: (_error, ws) => unmarkWorkspaceDeletePending(ws),
    onSettled: () => refresh(client, workspaceKeys.list()),
  })
}

/** Pins or unpins a workspace. The list is reordered before the server has responded. */
export function useSetWorkspacePinned() {
  const client = useQueryClient()
  return useMutation({
    mutationFn: ({ workspaceId, pinned }: { workspaceId: string; pinned: boolean }) =>
      api.setWorkspacePinned(workspaceId, pinned),
    // A workspace that is already pinned keeps its pin time, so pinning it again doesn't move it.
    // A missing list stays missing.
    onMutate: ({ workspaceId, pinned }) =>
      beginEntryWrite<Workspace[]>(
        client,
        workspaceKeys.list(),
        (held) =>
          held &&
          sortWorkspaces(
            held.map((item) =>
              item.id === workspaceId
                ? { ...item, pinned_at: pinned ? (item.pinned_at ?? new Date().toISOString()) : null }
                : item,
            ),
          ),
      ),
    onError: (_error, _change, write) => write?.undo(),
    onSettled: (_answer, _error, _change, write) => write?.end(),
  })
}
