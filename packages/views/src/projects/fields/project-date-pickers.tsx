import { useT } from '@quorvel/core/lib/use-t.ts'
import { Calendar, CalendarClock } from 'lucide-react'
import { DateOnlyPicker } from '../../pickers/date-only-picker.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'

type ProjectDatePickerProps<Patch> = Omit<PickerProps<Patch>, 'side' | 'trigger' | 'tooltip'>

export interface ProjectStartDatePickerProps extends ProjectDatePickerProps<{ start_date: string | null }> {
  startDate: string | null
}

export function ProjectStartDatePicker({ startDate, onUpdate, ...place }: ProjectStartDatePickerProps) {
  const { t } = useT('projects')
  return (
    <DateOnlyPicker
      {...place}
      value={startDate}
      onChange={(start_date) => onUpdate({ start_date })}
      icon={<CalendarClock size={14} />}
      placeholder={t(($) => $.detail.prop_start_date)}
      emptyLabel={t(($) => $.detail.no_start_date)}
    />
  )
}

export interface ProjectDueDatePickerProps extends ProjectDatePickerProps<{ due_date: string | null }> {
  dueDate: string | null
}

export function ProjectDueDatePicker({ dueDate, onUpdate, ...place }: ProjectDueDatePickerProps) {
  const { t } = useT('projects')
  return (
    <DateOnlyPicker
      {...place}
      value={dueDate}
      onChange={(due_date) => onUpdate({ due_date })}
      icon={<Calendar size={14} />}
      placeholder={t(($) => $.detail.prop_due_date)}
      emptyLabel={t(($) => $.detail.no_due_date)}
      highlightOverdue
    />
  )
}
