import { create } from 'zustand'

export type ActorIssueRelation = 'assigned' | 'created'

interface ActorIssuesView {
  scope: ActorIssueRelation
  setScope: (scope: ActorIssueRelation) => void
}

/** Which issues of a person or agent are listed. All their pages share this setting. */
export const actorIssuesViewStore = create<ActorIssuesView>()((set) => ({
  scope: 'assigned',
  setScope: (scope) => set({ scope }),
}))
