import { queryOptions } from '@tanstack/react-query'
import { create } from 'zustand'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import type { User } from '../types/user.ts'
import { issueKeys } from './keys.ts'

export interface DoneAgentIssue {
  agentId: string
  issueId: string
}

interface StarPromptMoments {
  /** The latest agent issue that the user has set to done. */
  moment: (DoneAgentIssue & { wsId: string }) | null
  clearMoment: () => void
}

/** Stores when the user could be asked to star the repository. */
export const useStarPromptStore = create<StarPromptMoments>()((set) => ({
  moment: null,
  clearMoment: () => set({ moment: null }),
}))

export const reportAgentIssueDone = (wsId: string, done: DoneAgentIssue): void =>
  useStarPromptStore.setState({ moment: { wsId, ...done } })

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
function applyUser(requesterId: string, user: User): void {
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

/** Asks the server whether the prompt may be shown now. The server counts the showings on all devices. */
export async function claimStarPromptShowing(): Promise<boolean> {
  const requesterId = useAuthStore.getState().user?.id
  if (!requesterId) return false
  const { granted, user } = await api.claimStarPromptShowing()
  applyUser(requesterId, user)
  return granted
}

/** Tells the server that the user has opened the link to the repository, so that the prompt isn't shown again. */
export async function markStarPromptStarred(): Promise<void> {
  const requesterId = useAuthStore.getState().user?.id
  if (requesterId) applyUser(requesterId, await api.markStarPromptStarred())
}
