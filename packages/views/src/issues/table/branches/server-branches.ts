import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { TableGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import type { Branch } from '@quorvel/core/issues/surface/branches/fold-branch.ts'
import type { IssueTableGroup } from '@quorvel/core/types/issue-table.ts'

/** A list of rows that the server pages on its own: the top of a group, or the sub-issues of one parent in it. */
export interface ServerBranch extends Branch {
  /** Null in a table without groups. */
  groupKey: string | null
  /** Null at the top. */
  parentId: string | null
}

export interface ServerBranchState {
  /** Names the grouping, and whether sub-issues stand below their parents. */
  structure: string
  /** Those whose rows somebody has wanted to see. */
  branches: ReadonlyMap<string, ServerBranch>
}

export function tableGroupSpec(grouping: TableGrouping): IssueTableGroup {
  const propertyId = propertyIdFromViewKey(grouping)
  if (propertyId !== null) return { kind: 'property', property_id: propertyId }
  return { kind: grouping === 'status' || grouping === 'assignee' || grouping === 'project' ? grouping : 'none' }
}

export const serverBranchKey = (groupKey: string | null, parentId: string | null): string =>
  JSON.stringify([groupKey, parentId])

/** A changed row stays where it stands until the server lists it elsewhere. */
const belongs = () => true

/** The same state when the branch is there already. */
export function withServerBranch(
  state: ServerBranchState,
  groupKey: string | null,
  parentId: string | null,
): ServerBranchState {
  const key = serverBranchKey(groupKey, parentId)
  if (state.branches.has(key)) return state
  return { ...state, branches: new Map(state.branches).set(key, { key, groupKey, parentId, belongs }) }
}

/**
 * Another search, filter or order keeps the branches: each shows its old rows until the new ones are there. Another structure begins anew,
 * and groups wait until they are seen.
 */
export function rebaseServerBranchState(
  previous: ServerBranchState | null,
  structure: string,
  usesServerGrouping: boolean,
): ServerBranchState {
  const held = previous?.structure === structure ? previous : { structure, branches: new Map() }
  return usesServerGrouping ? held : withServerBranch(held, null, null)
}
