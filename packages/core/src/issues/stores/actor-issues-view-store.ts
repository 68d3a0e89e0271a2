import { create } from 'zustand'

export type ActorIssueRelation = 'assigned' | 'created'

interface ActorIssuesView {
  scope: ActorIssueRelation
  setScope: (scope: ActorIssueRelation) => void
}

/** Which issues of a person or an agent are listed. All their pages share the choice. */
export const actorIssuesViewStore = create<ActorIssuesView>()((set) => ({
  scope: 'assigned',
  setScope: (scope) => set({ scope }),
}))
