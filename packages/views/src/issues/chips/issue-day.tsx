import { cn } from '@quorvel/core/lib/cn.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { FieldIcon } from '../fields/field-icon.tsx'
import type { PageFacts } from '../surface/facts/page-facts.ts'

/** Formats a day without the year, such as "13 Nov". */
export const dayText = (day: string, locale: string): string =>
  formatDateOnly(day, { month: 'short', day: 'numeric' }, locale)

/** The icon of the due date as a single path, because most cards show one. */
const dueIcon = (
  <svg aria-hidden width={14} height={14} viewBox="0 0 24 24" className="fill-none stroke-current stroke-2">
    <path
      d="M8 2v3M16 2v3M3 9h18M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z"
      strokeLinecap="round"
    />
  </svg>
)

interface IssueDayProps {
  day: string
  field: 'start_date' | 'due_date'
  page: Pick<PageFacts, 'today' | 'locale'>
}

/** The start or due date of an issue. An overdue date is red. */
export function IssueDay({ day, field, page: { today, locale } }: IssueDayProps) {
  return (
    <span
      className={cn(
        'inline-flex flex-none items-center gap-1 text-caption text-muted-foreground tabular-nums',
        field === 'due_date' && day < today && 'text-destructive',
      )}
    >
      {field === 'start_date' ? <FieldIcon field="start_date" size={14} aria-hidden /> : dueIcon}
      {dayText(day, locale)}
    </span>
  )
}
