import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import type { User } from '../types/user.ts'
import { issueKeys } from './keys.ts'

/** The number of issues that an agent has finished. Never cached. */
export const agentDoneIssueCountOptions = (ws: string, agentId: string) =>
  queryOptions({
    queryKey: [...issueKeys.all(ws), 'done-count-by-agent', agentId],
    queryFn: async () => {
      const { total } = await api.listIssues({
        workspace_id: ws,
        status_categories: ['done'],
        assignee_filters: [{ type: 'agent', id: agentId }],
        limit: 1,
      })
      return total
    },
    staleTime: 0,
  })

/** Stores the server's updated user record, unless somebody else has signed in meanwhile. */
export function applyUser(requesterId: string, user: User): void {
  const held = useAuthStore.getState().user
  if (held?.id !== requesterId || user.id !== requesterId) return
  useAuthStore.setState({
    user: {
      ...held,
      star_prompt_shown_count: user.star_prompt_shown_count,
      star_prompt_last_shown_at: user.star_prompt_last_shown_at,
      star_prompt_starred_at: user.star_prompt_starred_at,
    },
  })
}
