import { issueDuplicatesOptions } from '@quorvel/core/issues/relations/issue-duplicates.ts'
import { issueRelations } from '@quorvel/core/issues/relations/issue-relations.ts'
import { useIssueSidebarSectionsStore } from '@quorvel/core/issues/stores/issue-sidebar-sections-store.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { ADDABLE_ORDER, type AddableSection } from './sidebar-sections.ts'

interface AddablesOptions {
  issue: Issue
  /** Without it nothing is read. */
  enabled: boolean
}

/** The sections that are empty on this issue and that this person could begin. */
// placeholder: wakeups, pull requests and environments are offered once their sections can begin one
export function useIssueSidebarAddables({ issue, enabled }: AddablesOptions): AddableSection[] {
  const ws = useWorkspaceId()
  const hidden = useIssueSidebarSectionsStore((state) => state.hidden)
  const { data } = useQuery({ ...issueDuplicatesOptions(ws, issue.id), enabled })
  if (!enabled) return []
  const addable = new Set<AddableSection>()
  if (data && issue.blocked_by && issueRelations(issue, data.duplicates).empty) addable.add('relations')
  return ADDABLE_ORDER.filter((id) => addable.has(id) && !hidden.includes(id))
}
