/*
 * Turns an operator and the kind of its values into a label. The kind matters only for `is` and
 * `is_not`; other operators are looked up by name alone.
 */
import type { FilterValueKind } from '@quorvel/core/issues/filters/condition-operator.ts'
import { PROPERTY_FILTER_OP_SYMBOLS } from '@quorvel/core/issues/filters/property-filter.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'

const OPERATOR_LABEL = {
  contains: 'operator_contains',
  not_contains: 'operator_not_contains',
  before: 'operator_before',
  after: 'operator_after',
  is_empty: 'operator_empty',
  is_not_empty: 'operator_not_empty',
} as const

/** Returns the names of operators as they are shown between a field and its values. */
export function useOperatorLabel() {
  const { t } = useT('issues')
  return useCallback(
    (operator: string, kind: FilterValueKind): string => {
      // For example, `is_not` gives "≠" for a number, the "has none" text for `multi` and `list`,
      // and the plain "is not" text for other kinds.
      if (operator === 'is' || operator === 'is_not') {
        const isPositive = operator === 'is'
        if (kind === 'number') return isPositive ? '=' : '≠'
        if (kind === 'multi' || kind === 'list')
          return isPositive ? t(($) => $.filters.operator_has_any) : t(($) => $.filters.operator_has_none)
        return isPositive ? t(($) => $.filters.operator_is) : t(($) => $.filters.operator_is_not)
      }
      // The cast hides that the key can be undefined. In that case the symbol is used, or the
      // operator itself.
      const key = OPERATOR_LABEL[operator as keyof typeof OPERATOR_LABEL]
      return key ? t(($) => $.filters[key]) : (PROPERTY_FILTER_OP_SYMBOLS[operator] ?? operator)
    },
    [t],
  )
}
