/*
 * Translates between two forms of a filter: flat fields with one selection per dimension, and a
 * tree of rules. Each selection becomes one condition under an "all" root. The way back works only
 * for trees that amount to that shape, so callers must handle null. Property filters take both
 * paths, and can also be added to an existing tree without loosening its rules.
 */
import { parseActorValue } from './actor-value.ts'
import {
  DIMENSION_LIST,
  EMPTY_SIMPLE_FILTER_FIELDS,
  FILTER_NONE_VALUE,
  type FilterDimension,
  NEGATABLE_FILTER_DIMENSIONS,
  type SimpleFilterFields,
  simpleFieldValues,
} from './dimensions.ts'
import {
  createFilterCondition,
  createFilterGroup,
  type FilterCondition,
  type FilterGroup,
  propertyFilterField,
  propertyIdOfField,
  pruneAdvancedFilter,
} from './filter-tree.ts'
import type { PropertyFilters } from './property-filter.ts'

const propertyConditions = (filters: PropertyFilters): FilterCondition[] =>
  Object.entries(filters)
    .filter(([, members]) => members.length > 0)
    .map(([id, members]) => createFilterCondition(propertyFilterField(id), [...members]))

export function advancedFilterFromSimple(
  fields: Omit<SimpleFilterFields, 'negatedFilters'>,
  negated: readonly FilterDimension[],
): FilterGroup {
  // A dimension without values gives no condition, so its "is not" is dropped with it.
  const conditions = NEGATABLE_FILTER_DIMENSIONS.flatMap((dimension) => {
    const values = simpleFieldValues(fields, dimension)
    return values.length > 0 ? createFilterCondition(dimension, [...values], negated.includes(dimension)) : []
  })
  return createFilterGroup('all', [...conditions, ...propertyConditions(fields.propertyFilters)])
}

/** Converts a rule tree to simple filters. Null if it can't be expressed with one selection for each dimension. */
export function simpleFromAdvancedFilter(tree: FilterGroup): SimpleFilterFields | null {
  const fields = structuredClone(EMPTY_SIMPLE_FILTER_FIELDS)
  // Pruning first keeps conditions without values from counting as a second rule or a repeated
  // field. If nothing is left, the empty group leads to empty fields instead of null.
  const { match, children } = pruneAdvancedFilter(tree) ?? createFilterGroup()
  if (match === 'any' && children.length > 1) return null

  const seen = new Set<string>()
  for (const child of children) {
    if (child.type === 'group' || seen.has(child.field)) return null
    seen.add(child.field)
    const propertyId = propertyIdOfField(child.field)
    if (propertyId !== null) {
      if (child.negated) return null
      fields.propertyFilters[propertyId] = [...child.values]
    } else select(fields, child)
  }
  // Conditions can come in any order. Filtering the constant list restores display order, so label
  // before status becomes `['status', 'label']`.
  fields.negatedFilters = NEGATABLE_FILTER_DIMENSIONS.filter((dimension) => fields.negatedFilters.includes(dimension))
  return fields
}

/**
 * Writes one condition into `fields` in place. The caller has already handled property fields, so
 * the cast to a dimension holds.
 */
function select(fields: SimpleFilterFields, { field, negated, values }: FilterCondition): void {
  const dimension = field as FilterDimension
  const texts = values.filter((value) => typeof value === 'string')
  const isNoneChosen = texts.includes(FILTER_NONE_VALUE)
  if (negated) fields.negatedFilters.push(dimension)
  if (dimension === 'assignee' || dimension === 'creator') {
    fields[DIMENSION_LIST[dimension]] = texts.flatMap((value) => parseActorValue(value) ?? [])
    if (dimension === 'assignee') fields.includeNoAssignee = isNoneChosen
  } else if (dimension === 'project') {
    // For projects "none" is a flag and must not stay in the list as an id. Dimensions in the last
    // branch, such as due date, keep it as an ordinary value.
    fields.projectFilters = texts.filter((value) => value !== FILTER_NONE_VALUE)
    fields.includeNoProject = isNoneChosen
  } else fields[DIMENSION_LIST[dimension]] = texts
}

/** Merges simple property filters into a tree, so that both apply. Null if that would need nested groups. */
export function foldPropertyFiltersIntoTree(tree: FilterGroup, filters: PropertyFilters): FilterGroup | null {
  const conditions = propertyConditions(filters)
  if (conditions.length === 0) return tree
  if (tree.match === 'all') return { ...tree, children: [...tree.children, ...conditions] }
  if (tree.children.some(({ type }) => type === 'group')) return null
  const before = tree.children.length > 0 ? [createFilterGroup('any', tree.children)] : []
  return { ...tree, match: 'all', children: [...before, ...conditions] }
}
