import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import type { User } from '../types/user.ts'
import { issueKeys } from './keys.ts'

/** How many issues an agent has finished. Asked anew each time. */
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

/** Takes over what the server has counted, unless somebody else is signed in by now. */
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
