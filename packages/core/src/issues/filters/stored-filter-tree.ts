/*
 * Turns stored data of unknown shape into a filter tree with known node types and fields. A
 * recursive function checks each node and returns null for one that it can't use, which the parent
 * group then leaves out. Values of a condition are cleaned according to its field, either as
 * property members or as values of a dimension.
 */
import { PROJECT_STATUS_ORDER } from '../../projects/project-vocabulary.ts'
import { parseActorValue } from './actor-value.ts'
import {
  DUE_DATE_FILTERS,
  FILTER_NONE_VALUE,
  type FilterDimension,
  isFilterDimension,
  ISSUE_RELATION_FILTERS,
  PRIORITY_DISPLAY_ORDER,
} from './dimensions.ts'
import {
  createSafeId,
  type FilterGroup,
  type FilterNode,
  propertyIdOfField,
  type PropertyField,
} from './filter-tree.ts'
import { readPropertyMembers } from './property-filter.ts'

/**
 * The root has depth 0, so it can contain groups, but those can contain only conditions.
 */
const DEEPEST_GROUP = 1

/**
 * Rebuilds a stored tree node by node. It may come from another version, so invalid nodes are dropped. Never throws.
 */
export function sanitizeAdvancedFilter(stored: unknown): FilterGroup | null {
  const root = sanitizeNode(stored, 0)
  return root?.type === 'group' ? root : null
}

export function sanitizeNode(stored: unknown, depth: number): FilterNode | null {
  if (typeof stored !== 'object' || stored === null) return null
  const node = stored as Record<string, unknown>
  const id = typeof node['id'] === 'string' && node['id'] ? node['id'] : createSafeId()
  if (node['type'] === 'group') {
    if (depth > DEEPEST_GROUP || !Array.isArray(node['children'])) return null
    // Null becomes an empty list, which `flatMap` turns into no element. A group that loses all
    // its children stays, with an empty list.
    const children = node['children'].flatMap((child) => sanitizeNode(child, depth + 1) ?? [])
    return { type: 'group', id, match: node['match'] === 'any' ? 'any' : 'all', children }
  }
  const { field, values } = node
  if (node['type'] !== 'condition') return null
  const condition = { type: 'condition' as const, id, negated: node['negated'] === true }
  if (propertyIdOfField(field) !== null)
    return { ...condition, field: field as PropertyField, values: readPropertyMembers(values) }
  if (!isFilterDimension(field)) return null
  const texts = Array.isArray(values) ? values.filter((value) => typeof value === 'string') : []
  // A condition also stays if none of its values is left. For example, priorities ['x', 'x']
  // become ['x'] and then [], if 'x' is no known priority.
  return { ...condition, field, values: knownValues(field, [...new Set(texts)]) }
}

const isOneOf = (known: readonly string[]) => (value: string) => known.includes(value)

/**
 * Dimensions without an entry, such as status and label, accept any text that isn't empty, since
 * `knownValues` has no fixed list for them.
 */
const isKnown: Partial<Record<FilterDimension, (value: string) => boolean>> = {
  priority: isOneOf(PRIORITY_DISPLAY_ORDER),
  projectStatus: isOneOf(PROJECT_STATUS_ORDER),
  relation: isOneOf(ISSUE_RELATION_FILTERS),
  dueDate: isOneOf(DUE_DATE_FILTERS),
  assignee: (value) => value === FILTER_NONE_VALUE || parseActorValue(value) !== null,
  creator: (value) => parseActorValue(value) !== null,
}

export const knownValues = (dimension: FilterDimension, values: string[]): string[] =>
  values.filter(isKnown[dimension] ?? ((value) => value !== ''))
