import { generateUUID } from '../../lib/generate-uuid.ts'
import { DIMENSION_QUERY_KEY, type FilterDimension } from './dimensions.ts'
import { type PropertyFilterMember, propertyFilterValueKey } from './property-filter.ts'

const PROPERTY_PREFIX = 'property:'
export type PropertyField = `${typeof PROPERTY_PREFIX}${string}`

/** A group of conditions. The root can also contain other groups. */
export interface FilterGroup {
  type: 'group'
  id: string
  match: 'all' | 'any'
  children: FilterNode[]
}

/** An issue must match any of the values. Without values, the condition has no effect. */
export interface FilterCondition {
  type: 'condition'
  id: string
  field: FilterDimension | PropertyField
  negated: boolean
  values: PropertyFilterMember[]
}

export type FilterNode = FilterGroup | FilterCondition

export const createSafeId = generateUUID

export const createFilterGroup = (match: FilterGroup['match'] = 'all', children: FilterNode[] = []): FilterGroup => ({
  type: 'group',
  id: createSafeId(),
  match,
  children,
})

export const createFilterCondition = (
  field: FilterCondition['field'],
  values: PropertyFilterMember[] = [],
  negated = false,
): FilterCondition => ({ type: 'condition', id: createSafeId(), field, negated, values })

export const propertyFilterField = (propertyId: string): PropertyField => `${PROPERTY_PREFIX}${propertyId}`

export const propertyIdOfField = (field: unknown): string | null =>
  typeof field === 'string' && field.startsWith(PROPERTY_PREFIX) ? field.slice(PROPERTY_PREFIX.length) || null : null

/** Groupings, sorts and table columns use the same format for properties. */
export { propertyIdOfField as propertyIdFromViewKey }

export const isPropertyCondition = ({ field }: FilterCondition): boolean => propertyIdOfField(field) !== null

/** Removes conditions without values. In an "any" group they would otherwise match every issue. */
export function pruneAdvancedFilter(group: FilterGroup | null): FilterGroup | null {
  const children = (group?.children ?? []).flatMap((child) => {
    if (child.type === 'group') return pruneAdvancedFilter(child) ?? []
    return child.values.length > 0 ? child : []
  })
  return group && children.length > 0 ? { ...group, children } : null
}

function conditionsIn(group: FilterGroup | null): FilterCondition[] {
  const conditions = (node: FilterNode): FilterCondition[] =>
    node.type === 'group' ? node.children.flatMap(conditions) : [node]
  const pruned = pruneAdvancedFilter(group)
  return pruned ? conditions(pruned) : []
}

/** The number of conditions that have values. */
export const countAdvancedConditions = (group: FilterGroup | null): number => conditionsIn(group).length

/** The number of conditions in the tree, used for its limit. An empty group counts as one. */
export const advancedFilterConditionSlots = (node: FilterNode): number =>
  node.type === 'condition'
    ? 1
    : node.children.reduce((sum, child) => sum + Math.max(1, advancedFilterConditionSlots(child)), 0)

export const advancedFilterUsesField = (group: FilterGroup | null, dimension: FilterDimension): boolean =>
  conditionsIn(group).some(({ field }) => field === dimension)

/**
 * Replaces a node by the result of `edit`: return an empty list to delete it, or the node and a copy to duplicate it.
 * The root can't be replaced by anything but a group.
 */
export function editAdvancedFilter(
  root: FilterGroup,
  id: string,
  edit: (node: FilterNode) => FilterNode[],
): FilterGroup {
  if (root.id === id) {
    const [next] = edit(root)
    return next?.type === 'group' ? next : { ...root, children: [] }
  }
  const children = root.children.flatMap((child) => {
    if (child.id === id) return edit(child)
    return child.type === 'group' ? editAdvancedFilter(child, id, edit) : child
  })
  return { ...root, children }
}

interface TableGroup {
  match: FilterGroup['match']
  children: (TableGroup | TableCondition)[]
}
interface TableCondition {
  field: string
  negate?: true
  values: PropertyFilterMember[]
}

/** Converts the tree to the server's format. */
export function advancedFilterToTableQuery(group: FilterGroup | null): TableGroup | undefined {
  const groupOf = ({ match, children }: FilterGroup): TableGroup => ({
    match,
    children: children.map((child) => (child.type === 'group' ? groupOf(child) : conditionOf(child))),
  })
  const conditionOf = ({ field, negated, values }: FilterCondition): TableCondition => ({
    field: DIMENSION_QUERY_KEY[field as FilterDimension] ?? field,
    ...(negated && { negate: true }),
    values,
  })
  const pruned = pruneAdvancedFilter(group)
  return pruned ? groupOf(pruned) : undefined
}

/** Equivalent trees have equal signatures, regardless of ids, empty members and the order of values. */
export function advancedFilterSignature(group: FilterGroup | null): string {
  const signatureOf = (node: FilterNode): unknown =>
    node.type === 'group'
      ? [node.match, node.children.map(signatureOf)]
      : [node.field, node.negated, node.values.map(propertyFilterValueKey).toSorted()]
  const pruned = pruneAdvancedFilter(group)
  return pruned ? JSON.stringify(signatureOf(pruned)) : ''
}
