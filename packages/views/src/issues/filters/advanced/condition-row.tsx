/*
 * Draws one filter rule and turns each choice into an edit of its condition. The operator is not a
 * field of its own: it is read from the condition with `conditionOperator` and written back with
 * `withConditionOperator` or `withConditionText`. A local `pending` operator covers the times when
 * the condition can't express what the user chose. The operator that results from both decides
 * which value editor is shown and whether picked values are negated.
 */
import {
  conditionOperator,
  conditionText,
  filterFieldSpec,
  filterOperatorsFor,
  isEmptinessOperator,
  isTypedValueKind,
  withConditionOperator,
  withConditionText,
} from '@quorvel/core/issues/filters/condition-operator.ts'
import {
  createFilterCondition,
  type FilterCondition,
  type FilterNode,
  propertyIdOfField,
} from '@quorvel/core/issues/filters/filter-tree.ts'
import type { PropertyFilterMember } from '@quorvel/core/issues/filters/property-filter.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import {
  Select,
  SelectContent,
  SelectItem,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from '@quorvel/ui/components/select.tsx'
import { Copy, Group, Trash2 } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import type { FilterValueCatalog } from '../use-filter-value-catalog.tsx'
import { RowActions } from './row-actions.tsx'
import type { ConditionField, ConditionFieldEntry, ConditionFields } from './use-condition-fields.tsx'
import { useOperatorLabel } from './use-operator-label.ts'
import { PropertyValuePicker, TypedValueInput, ValuePicker } from './value-pickers.tsx'

export interface ConditionRowProps {
  condition: FilterCondition
  fields: ConditionFields
  catalog: FilterValueCatalog
  /** Whether the maximum number of conditions has not been reached. */
  canAdd: boolean
  /** Replaces the condition with what the function returns. */
  onEdit: (edit: (node: FilterNode) => FilterNode[]) => void
  /**
   * Left out for rows inside a group, which hides the menu item.
   */
  onTurnIntoGroup?: (() => void) | undefined
}

/** One rule: a field, an operator and values. */
export function ConditionRow({ condition, fields, catalog, canAdd, onEdit, onTurnIntoGroup }: ConditionRowProps) {
  const { t } = useT('issues')
  const operatorLabel = useOperatorLabel()
  // Remembers the chosen operator until there is a value, because conditions without a value can't be stored.
  const [pending, setPending] = useState<string>()
  // Null for a built-in field. For a custom property, the lookup below can still give undefined,
  // for example after the property was deleted.
  const propertyId = propertyIdOfField(condition.field)
  const property = propertyId === null ? undefined : fields.propertyById.get(propertyId)
  const spec = filterFieldSpec(condition, property?.type)
  const stored = conditionOperator(condition, spec)
  // The pending operator wins in two cases. Without values, the condition can't hold the choice:
  // "is not" on an empty rule stays visible this way. With values that read as an emptiness
  // operator, a chosen "is" or "is not" stays visible, and so does the value editor, which would
  // disappear otherwise. In other cases the condition itself decides.
  const isPendingShown =
    pending !== undefined &&
    (condition.values.length === 0 || (isEmptinessOperator(stored) && (pending === 'is' || pending === 'is_not')))
  const operator = isPendingShown ? pending : stored
  // The current operator is appended if the field doesn't offer it, so that the select still has
  // an item for its value.
  const offered = filterOperatorsFor(spec)
  const operators = offered.includes(operator) ? offered : [...offered, operator]

  const replace = (next: FilterCondition) => onEdit(() => [next])
  // For changes of the values. It saves the shown operator first, because the new values may be
  // empty or may read as an emptiness operator, and the row would then jump to another operator
  // while the user is still choosing.
  const keepOperator = (next: FilterCondition) => {
    setPending(operator)
    replace(next)
  }
  // Picking the same field again keeps the values. Another field clears them, since they belong to
  // the old one. `pending` must be reset as well: without values it would be shown, even if the
  // new field doesn't offer that operator.
  const pickField = (field: ConditionField | null) => {
    if (!field || field === condition.field) return
    setPending(undefined)
    replace({ ...condition, field, values: [], negated: false })
  }
  const pickOperator = (next: string | null) => {
    if (!next) return
    setPending(next)
    replace(withConditionOperator(condition, spec, next))
  }
  // Takes the negation from the shown operator, not from the condition. If "is not" was chosen
  // while there were no values, the first picked value is stored with `negated: true`.
  const pickValues = (values: PropertyFilterMember[]) =>
    keepOperator({ ...condition, negated: operator === 'is_not', values })

  // The order matters. Emptiness operators need no value, and typed kinds come before the check
  // for a property, so a property with a typed kind gets the text input and not the list of
  // options.
  const editor = (): ReactNode => {
    if (isEmptinessOperator(operator)) return null
    if (isTypedValueKind(spec.kind))
      return (
        <TypedValueInput
          kind={spec.kind}
          value={conditionText(condition)}
          onCommit={(text) => keepOperator(withConditionText(condition, operator, text))}
        />
      )
    if (propertyId !== null)
      return <PropertyValuePicker condition={condition} property={property} onChange={pickValues} />
    return <ValuePicker condition={condition} catalog={catalog} onChange={pickValues} />
  }

  // Duplicating returns the node followed by a new condition, so the copy lands right below. Its
  // values are cloned, so the two rules share no objects.
  return (
    <div data-slot="filter-condition" className="flex min-w-0 flex-1 items-center gap-1.5">
      <FieldSelect field={condition.field} fields={fields} onPick={pickField} />
      <Select
        value={operator}
        onValueChange={pickOperator}
        items={operators.map((value) => ({ value, label: operatorLabel(value, spec.kind) }))}
      >
        <SelectTrigger size="sm" aria-label={t(($) => $.filters.operator_label)} className="w-32 flex-none">
          <SelectValue />
        </SelectTrigger>
        <SelectContent align="start" alignItemWithTrigger={false}>
          {operators.map((value) => (
            <SelectItem key={value} value={value}>
              {operatorLabel(value, spec.kind)}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      <div className="min-w-0 flex-1">{editor()}</div>
      <RowActions>
        {onTurnIntoGroup && (
          <DropdownMenuItem onClick={onTurnIntoGroup}>
            <Group />
            {t(($) => $.filters.advanced_turn_into_group)}
          </DropdownMenuItem>
        )}
        <DropdownMenuItem
          disabled={!canAdd}
          onClick={() =>
            onEdit((node) => [
              node,
              createFilterCondition(condition.field, structuredClone(condition.values), condition.negated),
            ])
          }
        >
          <Copy />
          {t(($) => $.filters.advanced_duplicate)}
        </DropdownMenuItem>
        <DropdownMenuItem variant="destructive" onClick={() => onEdit(() => [])}>
          <Trash2 />
          {t(($) => $.filters.advanced_delete)}
        </DropdownMenuItem>
      </RowActions>
    </div>
  )
}

interface FieldSelectProps {
  field: ConditionField
  fields: ConditionFields
  onPick: (field: ConditionField | null) => void
}

function FieldSelect({ field, fields, onPick }: FieldSelectProps) {
  const { t } = useT('issues')
  const current = fields.describe(field)
  // A condition can use a field that the page doesn't offer or a property that was deleted. Such a
  // field gets an extra option at the end, so that the select has an item for its current value.
  const isListed = [...fields.builtIn, ...fields.properties].some((entry) => entry.field === field)
  const option = ({ field: value, icon, label }: ConditionFieldEntry) => (
    <SelectItem key={value} value={value}>
      {icon}
      {label}
    </SelectItem>
  )
  return (
    <Select value={field} onValueChange={onPick}>
      <SelectTrigger size="sm" aria-label={t(($) => $.filters.advanced_field_label)} className="w-40 flex-none">
        <SelectValue>
          {() => (
            <>
              <span className="flex-none text-muted-foreground">{current.icon}</span>
              <span className="truncate">{current.label}</span>
            </>
          )}
        </SelectValue>
      </SelectTrigger>
      <SelectContent align="start" alignItemWithTrigger={false} className="w-auto">
        {fields.builtIn.map(option)}
        {fields.properties.length > 0 && <SelectSeparator />}
        {fields.properties.map(option)}
        {!isListed && option(current)}
      </SelectContent>
    </Select>
  )
}
