import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { TableGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import type { Branch } from '@quorvel/core/issues/surface/branches/fold-branch.ts'
import type { IssueTableGroup } from '@quorvel/core/types/issue-table.ts'

/** A list of rows that the server pages separately: the top level of a group, or the sub-issues of a parent in it. */
export interface ServerBranch extends Branch {
  /** The key of the branch's group. Null in a table without groups. */
  groupKey: string | null
  /** The id of the parent issue. Null at the top level. */
  parentId: string | null
}

export interface ServerBranchState {
  /** Identifies the grouping, and whether sub-issues are nested below their parents. */
  structure: string
  /** The branches that have been requested. */
  branches: ReadonlyMap<string, ServerBranch>
}

export function tableGroupSpec(grouping: TableGrouping): IssueTableGroup {
  const propertyId = propertyIdFromViewKey(grouping)
  if (propertyId !== null) return { kind: 'property', property_id: propertyId }
  return { kind: grouping === 'status' || grouping === 'assignee' || grouping === 'project' ? grouping : 'none' }
}

export const serverBranchKey = (groupKey: string | null, parentId: string | null): string =>
  JSON.stringify([groupKey, parentId])

/** A changed row keeps its place until the server returns it at another one. */
const belongs = () => true

/** Returns the same state if the branch already exists. */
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
 * Applies a new query. A change of search, filter or order keeps the branches, which show their old rows until the
 * new ones have loaded. A change of `structure` resets them, and groups are loaded again when they become visible.
 */
export function rebaseServerBranchState(
  previous: ServerBranchState | null,
  structure: string,
  usesServerGrouping: boolean,
): ServerBranchState {
  const held = previous?.structure === structure ? previous : { structure, branches: new Map() }
  return usesServerGrouping ? held : withServerBranch(held, null, null)
}
