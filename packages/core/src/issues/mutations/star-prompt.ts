import { create } from 'zustand'
import { api } from '../../api/client.ts'
import { useAuthStore } from '../../auth/auth-store.ts'
import { applyUser } from '../star-prompt-rules.ts'

export interface DoneAgentIssue {
  agentId: string
  issueId: string
}

interface StarPromptMoments {
  /** The latest issue of an agent that the person set to done. */
  moment: (DoneAgentIssue & { wsId: string }) | null
  clearMoment: () => void
}

/** When somebody could be asked whether they like the product. */
export const useStarPromptStore = create<StarPromptMoments>()((set) => ({
  moment: null,
  clearMoment: () => set({ moment: null }),
}))

export const reportAgentIssueDone = (wsId: string, done: DoneAgentIssue): void =>
  useStarPromptStore.setState({ moment: { wsId, ...done } })

/** Asks the server, which counts the showings on all devices, whether the prompt may be shown now. */
export async function claimStarPromptShowing(): Promise<boolean> {
  const requesterId = useAuthStore.getState().user?.id
  if (!requesterId) return false
  const { granted, user } = await api.claimStarPromptShowing()
  applyUser(requesterId, user)
  return granted
}

/** The person has followed the link to the repository, and is not asked again. */
export async function markStarPromptStarred(): Promise<void> {
  const requesterId = useAuthStore.getState().user?.id
  if (requesterId) applyUser(requesterId, await api.markStarPromptStarred())
}
