import { randomUUID } from '../../lib/random-uuid.ts'
import { DIMENSION_QUERY_KEY, type FilterDimension } from './dimensions.ts'
import { type PropertyFilterMember, propertyFilterValueKey } from './property-filter.ts'

const PROPERTY_PREFIX = 'property:'
export type PropertyField = `${typeof PROPERTY_PREFIX}${string}`

/** Holds conditions, and at the root also groups of conditions. */
export interface FilterGroup {
  type: 'group'
  id: string
  match: 'all' | 'any'
  children: FilterNode[]
}

/** Any of the values is enough. Without values it constrains nothing. */
export interface FilterCondition {
  type: 'condition'
  id: string
  field: FilterDimension | PropertyField
  negated: boolean
  values: PropertyFilterMember[]
}

export type FilterNode = FilterGroup | FilterCondition

export const createSafeId = randomUUID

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

/** Groupings, sorts and table columns name properties the same way. */
export { propertyIdOfField as propertyIdFromViewKey }

export const isPropertyCondition = ({ field }: FilterCondition): boolean => propertyIdOfField(field) !== null

/** Leaves out what constrains nothing: as a satisfied member of an "any" group it would let every issue through. */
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

/** How many conditions constrain something. */
export const countAdvancedConditions = (group: FilterGroup | null): number => conditionsIn(group).length

/** How many conditions the tree has room for in use. An empty group waits for its first. */
export const advancedFilterConditionSlots = (node: FilterNode): number =>
  node.type === 'condition'
    ? 1
    : node.children.reduce((sum, child) => sum + Math.max(1, advancedFilterConditionSlots(child)), 0)

export const advancedFilterUsesField = (group: FilterGroup | null, dimension: FilterDimension): boolean =>
  conditionsIn(group).some(({ field }) => field === dimension)

/** Puts what `edit` answers in the place of one node: nothing deletes it, the node and a copy duplicate it. The root stays a group. */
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

/** The tree as the server reads it. */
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

/** Trees that say the same sign alike, whatever their ids, their empty members and the order of a condition's values. */
export function advancedFilterSignature(group: FilterGroup | null): string {
  const signOf = (node: FilterNode): unknown =>
    node.type === 'group'
      ? [node.match, node.children.map(signOf)]
      : [node.field, node.negated, node.values.map(propertyFilterValueKey).toSorted()]
  const pruned = pruneAdvancedFilter(group)
  return pruned ? JSON.stringify(signOf(pruned)) : ''
}
