/*
 * Holds the chosen actor kind in a persisted store, which components read through a hook and other
 * code through a plain getter.
 */
import { createWorkspaceStore } from '../../platform/workspace-store.ts'
import type { ActorKind } from '../surface/query-plan.ts'

const KINDS: readonly ActorKind[] = ['all', 'members', 'agents']

interface IssuesScopes {
  issues: ActorKind
  setScope: (page: 'issues', kind: ActorKind) => void
}

const useIssuesScopeStore = createWorkspaceStore<IssuesScopes, Pick<IssuesScopes, 'issues'>>(
  (set) => ({ issues: 'all', setScope: (page, kind) => set({ [page]: kind }) }),
  {
    name: 'quorvel_issues_scope',
    partialize: ({ issues }) => ({ issues }),
    // A stored kind that isn't in `KINDS` is ignored, so 'robots' or a missing value leaves the
    // initial 'all'.
    merge: ({ issues }, initial) => (issues && KINDS.includes(issues) ? { ...initial, issues } : initial),
  },
)

/**
 * Reads the value once without subscribing, so a component that calls this doesn't rerender when
 * the kind changes.
 */
export const getIssuesScope = (page: 'issues'): ActorKind => useIssuesScopeStore.getState()[page]

/** Whether a page lists everybody's issues, or only those assigned to people or agents. */
export const useIssuesScope = (page: 'issues'): [ActorKind, (kind: ActorKind) => void] => {
  const kind = useIssuesScopeStore((state) => state[page])
  const setScope = useIssuesScopeStore((state) => state.setScope)
  return [kind, (next) => setScope(page, next)]
}
