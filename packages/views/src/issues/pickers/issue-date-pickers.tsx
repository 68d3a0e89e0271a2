/*
 * Two thin wrappers that bind a general date picker to the start date and the due date of an
 * issue. Each turns the chosen date into a patch with just its own field, so the other date is not
 * touched by an update.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DateOnlyPicker } from '../../pickers/date-only-picker.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { FieldIcon } from '../fields/field-icon.tsx'

/**
 * `Patch` is the object given to `onUpdate`. `side` is left out, so callers cannot set it through
 * these props.
 */
interface IssueDatePickerProps<Patch> extends Omit<PickerProps<Patch>, 'side'> {
  defaultOpen?: boolean
}

export interface StartDatePickerProps extends IssueDatePickerProps<{ start_date: string | null }> {
  /** Undefined if it is for several issues whose start dates differ. */
  startDate: string | null | undefined
}

/**
 * Passes undefined on unchanged instead of turning it into null, which keeps differing dates apart
 * from no date.
 */
export function StartDatePicker({ startDate, onUpdate, ...place }: StartDatePickerProps) {
  const { t } = useT('issues')
  return (
    <DateOnlyPicker
      {...place}
      value={startDate}
      onChange={(start_date) => onUpdate({ start_date })}
      icon={<FieldIcon field="start_date" size={14} />}
      placeholder={t(($) => $.pickers.start_date.trigger_label)}
      emptyLabel={t(($) => $.pickers.start_date.none)}
    />
  )
}

export interface DueDatePickerProps extends IssueDatePickerProps<{ due_date: string | null }> {
  /** Undefined if it is for several issues whose due dates differ. */
  dueDate: string | null | undefined
}

/**
 * Works like `StartDatePicker`, but only a due date is highlighted when overdue.
 */
export function DueDatePicker({ dueDate, onUpdate, ...place }: DueDatePickerProps) {
  const { t } = useT('issues')
  return (
    <DateOnlyPicker
      {...place}
      value={dueDate}
      onChange={(due_date) => onUpdate({ due_date })}
      icon={<FieldIcon field="due_date" size={14} />}
      placeholder={t(($) => $.pickers.due_date.trigger_label)}
      emptyLabel={t(($) => $.pickers.due_date.none)}
      highlightOverdue
    />
  )
}
