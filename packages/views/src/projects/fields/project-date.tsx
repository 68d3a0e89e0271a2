import { cn } from '@quorvel/core/lib/cn.ts'
import { formatDateOnly, todayDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale } from '@quorvel/core/lib/use-t.ts'
import type { DueState } from '@quorvel/core/projects/project-due-state.ts'
import { CollectionEmptyValue } from '../../layout/collection-list/collection-cells.tsx'

interface ProjectDateProps {
  value: string | null | undefined
  dueState?: DueState
  className?: string
}

/** Shows a date. The year is left out if it is the current one. */
export function ProjectDate({ value, dueState, className }: ProjectDateProps) {
  const locale = useLocale()
  if (!value) return <CollectionEmptyValue />
  const isThisYear = value.slice(0, 4) === todayDateOnly().slice(0, 4)
  const day = formatDateOnly(value, { month: 'short', day: 'numeric', ...(!isThisYear && { year: 'numeric' }) }, locale)
  return (
    <span
      className={cn(
        'tabular-nums',
        dueState === 'overdue' && 'text-destructive',
        dueState === 'soon' && 'text-warning',
        className,
      )}
    >
      {day || value}
    </span>
  )
}
