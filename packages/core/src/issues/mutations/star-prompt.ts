import { create } from 'zustand'
import { api } from '../../api/client.ts'
import { useAuthStore } from '../../auth/auth-store.ts'
import { applyUser } from '../star-prompt-rules.ts'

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
