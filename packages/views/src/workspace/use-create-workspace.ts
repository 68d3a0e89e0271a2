import { useMutation, useQueryClient } from '@tanstack/react-query'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { refresh, writeEntry } from '@quorvel/core/cache/entries.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'

type NewWorkspace = Parameters<typeof api.createWorkspace>[0]

/** A new workspace is the newest and not pinned, so it stands at the end of the list. */
export function useCreateWorkspace() {
  const queryClient = useQueryClient()
  return useMutation({
    mutationFn: (workspace: NewWorkspace) => api.createWorkspace(workspace),
    onSuccess: (created) =>
      writeEntry<Workspace[]>(queryClient, workspaceKeys.list(), (held = []) => [
        ...held.filter(({ id }) => id !== created.id),
        created,
      ]),
    onError: () => refresh(queryClient, workspaceKeys.list()),
  })
}

/** Another workspace has the address. */
export const isWorkspaceSlugConflict = (error: unknown): boolean => error instanceof ApiError && error.status === 409
