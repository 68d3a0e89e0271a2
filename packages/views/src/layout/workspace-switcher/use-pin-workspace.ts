import { api } from '@quorvel/core/api/client.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { useMutation, useQueryClient } from '@tanstack/react-query'

// placeholder: the pin that shows before the server has answered
/** Pins a workspace, or lets it go. */
export function usePinWorkspace(): (workspace: Workspace) => void {
  const client = useQueryClient()
  const { mutate } = useMutation({
    mutationFn: ({ id, pinned_at }: Workspace) => api.setWorkspacePinned(id, !pinned_at),
    onSettled: () => refresh(client, workspaceKeys.list()),
  })
  return mutate
}
