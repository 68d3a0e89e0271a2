import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { onInboxInvalidate, onInboxSummaryInvalidate } from './cache/appliers.ts'

// placeholder: marking as read at once, before the server has answered
export function useMarkAllInboxRead() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: () => api.markAllInboxRead(),
    onSettled() {
      onInboxInvalidate(client, ws)
      onInboxSummaryInvalidate(client)
    },
  })
}
