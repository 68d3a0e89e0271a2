import { type FilterCondition, type FilterGroup, type FilterNode, pruneAdvancedFilter } from './filter-tree.ts'

/** Which statuses a page draws columns for. */
export interface StatusColumnFilter {
  /** Without any, all that are not hidden. */
  statuses: string[]
  negated: boolean
  hiddenStatuses: string[]
}

/** A status condition that every issue must meet decides the columns, as the simple selection does. */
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

  // Issues of a status that is asked for somewhere can appear, so its column shows even if it is hidden.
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
