import { DIMENSION_LIST, type FilterDimension, isFilterDimension } from './dimensions.ts'
import type { IssueFilterFields } from './filter-fields.ts'
import { propertyIdOfField } from './filter-tree.ts'
import type { IssueViewBaseline } from './view-baseline.ts'

/** Removes one filter chip. On a built-in view with fixed filters, the dimension is reset to them. */
export function withDimensionReset<Fields extends IssueFilterFields>(
  fields: Fields,
  key: string,
  { raw, negated }: IssueViewBaseline,
): Fields {
  if (!isFilterDimension(key)) {
    const id = propertyIdOfField(key) ?? ''
    const others = Object.entries(fields.propertyFilters).filter(([other]) => other !== id)
    const members = raw.propertyFilters[id]
    return { ...fields, propertyFilters: Object.fromEntries([...others, ...(members ? [[id, members]] : [])]) }
  }
  const isNegated = (dimension: FilterDimension) =>
    dimension === key ? negated.has(key) : fields.negatedFilters.includes(dimension)
  return {
    ...fields,
    negatedFilters: [...new Set([...fields.negatedFilters, key])].filter(isNegated),
    [DIMENSION_LIST[key]]: raw[DIMENSION_LIST[key]],
    ...(key === 'assignee' && { includeNoAssignee: raw.includeNoAssignee }),
    ...(key === 'project' && { includeNoProject: raw.includeNoProject }),
  }
}
