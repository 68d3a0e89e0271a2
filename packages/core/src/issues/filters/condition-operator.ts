import { FILTER_NONE_VALUE, type FilterDimension } from './dimensions.ts'
import { type FilterCondition, isPropertyCondition } from './filter-tree.ts'
import { NO_PROPERTY_VALUE, PROPERTY_FILTER_OPS_BY_TYPE, type PropertyFilterMember } from './property-filter.ts'

/** The input for a field's values: typed text, or a list with one or several choices. */
export type FilterValueKind = 'text' | 'number' | 'date' | 'list' | 'single' | 'multi'

export interface FilterFieldSpec {
  kind: FilterValueKind
  /** Whether issues can have no value for the field. */
  nullable: boolean
}

const KIND_OF_PROPERTY: Record<string, FilterValueKind> = {
  text: 'text',
  url: 'text',
  number: 'number',
  date: 'date',
  multi_text: 'list',
  multi_url: 'list',
  multi_select: 'multi',
  multi_actor: 'multi',
}
const NULLABLE_DIMENSIONS: readonly string[] = ['assignee', 'project', 'dueDate'] satisfies FilterDimension[]

/**
 * Returns how a condition's values are entered. `propertyType` is the type of the condition's property. Undefined if
 * the property was deleted.
 */
export function filterFieldSpec(condition: FilterCondition, propertyType?: string): FilterFieldSpec {
  if (isPropertyCondition(condition)) return { kind: KIND_OF_PROPERTY[propertyType ?? ''] ?? 'single', nullable: true }
  return {
    kind: condition.field === 'label' ? 'multi' : 'single',
    nullable: NULLABLE_DIMENSIONS.includes(condition.field),
  }
}

export const isTypedValueKind = (kind: FilterValueKind): boolean => kind !== 'single' && kind !== 'multi'
export const isEmptinessOperator = (op: string): boolean => op === 'is_empty' || op === 'is_not_empty'

export const filterOperatorsFor = ({ kind, nullable }: FilterFieldSpec): string[] => [
  'is',
  'is_not',
  ...(PROPERTY_FILTER_OPS_BY_TYPE[kind] ?? []),
  ...(kind === 'text' ? ['not_contains'] : []),
  ...(nullable ? ['is_empty', 'is_not_empty'] : []),
]

const noneValue = (condition: FilterCondition) =>
  isPropertyCondition(condition) ? NO_PROPERTY_VALUE : FILTER_NONE_VALUE

const operatorMember = ({ values }: FilterCondition) => values.find((value) => typeof value === 'object')

/** The operator that is shown for a condition. */
export function conditionOperator(condition: FilterCondition, { nullable }: FilterFieldSpec): string {
  const { negated, values } = condition
  const member = operatorMember(condition)
  if (member) return member.op === 'contains' && negated ? 'not_contains' : member.op
  const isEmptiness = nullable && values.length === 1 && values[0] === noneValue(condition)
  if (isEmptiness) return negated ? 'is_not_empty' : 'is_empty'
  return negated ? 'is_not' : 'is'
}

/** Sets a condition's typed value. A selected "no value" is kept. */
export function withConditionText(condition: FilterCondition, op: string, typed: string): FilterCondition {
  const none = noneValue(condition)
  const value = typed.trim()
  const negated = op === 'is_not' || op === 'not_contains'
  if (isEmptinessOperator(op)) return { ...condition, negated, values: [] }
  const member: PropertyFilterMember =
    op === 'is' || op === 'is_not' ? value : { op: op === 'not_contains' ? 'contains' : op, value }
  return {
    ...condition,
    negated,
    values: [...(value && value !== none ? [member] : []), ...(condition.values.includes(none) ? [none] : [])],
  }
}

/** Sets a condition's operator, and keeps the values that are still valid for it. */
export function withConditionOperator(condition: FilterCondition, spec: FilterFieldSpec, op: string): FilterCondition {
  if (isEmptinessOperator(op)) return { ...condition, negated: op === 'is_not_empty', values: [noneValue(condition)] }
  const wasEmptiness = isEmptinessOperator(conditionOperator(condition, spec))
  const held = wasEmptiness ? { ...condition, values: [] } : condition
  if (isTypedValueKind(spec.kind)) return withConditionText(held, op, conditionText(held))
  return { ...held, negated: op === 'is_not' }
}

/** The text in the input of a typed condition. */
export function conditionText(condition: FilterCondition): string {
  const plain = condition.values.find((value) => typeof value === 'string' && value !== noneValue(condition))
  return operatorMember(condition)?.value ?? (plain as string | undefined) ?? ''
}
