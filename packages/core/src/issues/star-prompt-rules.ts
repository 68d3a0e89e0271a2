import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import type { User } from '../types/user.ts'
import { issueKeys } from './keys.ts'

const DAY_MS = 24 * 60 * 60 * 1000
const MOST_SHOWINGS = 2

/** Whether somebody may be asked if they like the product: seldom, and never in their first days. `now` in milliseconds. */
export function starPromptDue(user: User | null | undefined, now: number): boolean {
  if (!user || user.star_prompt_starred_at) return false
  const { star_prompt_shown_count: shown, star_prompt_last_shown_at: lastShown, created_at = '' } = user
  // A server that can't count would have it come back for ever.
  if (shown === undefined || shown >= MOST_SHOWINGS) return false
  const isPast = (time: string, days: number) => now - Date.parse(time) >= days * DAY_MS
  return isPast(created_at, 3) && (!lastShown || isPast(lastShown, 30))
}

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
