import { cn } from '@quorvel/core/lib/cn.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { Calendar, CalendarClock } from 'lucide-react'
import type { PageFacts } from './page-facts.ts'

/** "13 Nov", as the person's language has it. */
export const dayText = (day: string, locale: string): string =>
  formatDateOnly(day, { month: 'short', day: 'numeric' }, locale)

interface IssueDayProps {
  day: string
  kind: 'start' | 'due'
  page: Pick<PageFacts, 'today' | 'locale'>
}

/** When work should begin, or be done. A due date that has passed is red. */
export function IssueDay({ day, kind, page: { today, locale } }: IssueDayProps) {
  const Icon = kind === 'start' ? CalendarClock : Calendar
  return (
    <span
      className={cn(
        'inline-flex flex-none items-center gap-1 text-caption text-muted-foreground tabular-nums',
        kind === 'due' && day < today && 'text-destructive',
      )}
    >
      <Icon size={14} aria-hidden />
      {dayText(day, locale)}
    </span>
  )
}
