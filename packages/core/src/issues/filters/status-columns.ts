import { type FilterCondition, type FilterGroup, type FilterNode, pruneAdvancedFilter } from './filter-tree.ts'

/** The statuses that a page shows as columns. */
export interface StatusColumnFilter {
  /** If empty, all statuses that aren't hidden. */
  statuses: string[]
  negated: boolean
  hiddenStatuses: string[]
}

/** If every issue must match a status condition, it determines the columns like a simple status filter. */
export function statusColumnFilter(
  statuses: string[],
  negated: boolean,
  tree: FilterGroup | null,
  hiddenStatuses: string[],
): StatusColumnFilter {
  const pruned = statuses.length > 0 ? null : pruneAdvancedFilter(tree)
  if (!pruned) return { statuses, negated, hiddenStatuses }

  const isRequired = pruned.match === 'all' || pruned.children.length === 1
  const required = isRequired ? pruned.children.filter(isStatusCondition) : []
  const [only] = required
  if (only && required.length === 1) return { statuses: statusesOf(only), negated: only.negated, hiddenStatuses }

  // Issues with a status that occurs in any condition can be in the result, so their columns are shown even if they are
  // hidden.
  const named = new Set(
    statusConditionsIn(pruned).flatMap((condition) => (condition.negated ? [] : statusesOf(condition))),
  )
  const stillHidden = hiddenStatuses.filter((status) => !named.has(status))
  return {
    statuses: [],
    negated: false,
    hiddenStatuses: stillHidden.length === hiddenStatuses.length ? hiddenStatuses : stillHidden,
  }
}

const isStatusCondition = (node: FilterNode): node is FilterCondition =>
  node.type === 'condition' && node.field === 'status'

const statusConditionsIn = ({ children }: FilterGroup): FilterCondition[] =>
  children.flatMap((child) => {
    if (child.type === 'group') return statusConditionsIn(child)
    return isStatusCondition(child) ? child : []
  })

const statusesOf = ({ values }: FilterCondition) => values.filter((value) => typeof value === 'string')
