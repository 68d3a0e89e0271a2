import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import type { Issue, IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import type { PageFacts } from '../surface/facts/page-facts.ts'
import { barOf } from './gantt-days.ts'
import type { Timeline } from './gantt-timeline.ts'

/** The colours of the bars by status category. They are the same as those of the status icons. */
const STATUS_BAR_BG: Readonly<Record<IssueStatusCategory, string>> = {
  unstarted: '[--bar:var(--status-todo)]',
  started: '[--bar:var(--status-in-progress)]',
  done: '[--bar:var(--status-done)]',
  closed: '[--bar:var(--status-cancelled)]',
}

/** Shorter bars, in pixels, don't show their title. */
const NARROW_BAR = 60
const LEAST_MARKER = 12

// A light tint, so that the title stays readable in light and dark mode.
const barLook =
  'h-5 bg-[color-mix(in_oklab,var(--bar)_26%,var(--page-canvas))] text-caption text-foreground inset-ring inset-ring-(--bar)/50 hover:inset-ring-(--bar)'

interface GanttBarProps {
  issue: Issue
  timeline: Timeline
  page: PageFacts
}

/** The bar from an issue's start date to its due date. If only one of them is set, the bar covers that day. */
export function GanttBar({ issue, timeline: { range, dayPx }, page }: GanttBarProps) {
  const bar = barOf(issue, range)
  if (!bar) return null
  const width = (bar.to - bar.from) * dayPx
  return (
    <DeferredTooltip
      side="top"
      content={<GanttBarHint issue={issue} isInverted={bar.isInverted} page={page} />}
      trigger={
        <AppLink
          {...page.actions.linkOf(issue)}
          aria-label={issue.title}
          className={cn(
            'absolute top-1/2 flex -translate-y-1/2 items-center rounded-xs',
            STATUS_BAR_BG[issueStatusCategory(issue) ?? 'unstarted'],
            bar.isMarker ? 'h-3 justify-center' : barLook,
            bar.isInverted && 'ring-2 ring-destructive',
          )}
          style={{ left: bar.from * dayPx, width: bar.isMarker ? Math.max(dayPx, LEAST_MARKER) : width }}
        >
          {bar.isMarker && <span className="size-3 rotate-45 scale-80 rounded-xs bg-(--bar)" />}
          {!bar.isMarker && width > NARROW_BAR && <span className="truncate px-2">{issue.title}</span>}
        </AppLink>
      }
    />
  )
}

/** A bar without title, link and tooltip, which renders fast enough for quick scrolling. */
export function RushingBar({ issue, timeline: { range, dayPx } }: Omit<GanttBarProps, 'page'>) {
  const bar = barOf(issue, range)
  return (
    bar && (
      <div
        className={`absolute top-2 rounded-xs ${barLook} ${STATUS_BAR_BG[issueStatusCategory(issue) ?? 'unstarted']}`}
        style={{ left: bar.from * dayPx, width: (bar.to - bar.from) * dayPx }}
      />
    )
  )
}

function GanttBarHint({
  issue,
  isInverted,
  page: { locale, t },
}: Omit<GanttBarProps, 'timeline'> & { isInverted: boolean }) {
  const dates = [issue.start_date, issue.due_date].map(
    (day) => formatDateOnly(day, { month: 'short', day: 'numeric', year: 'numeric' }, locale) || '—',
  )
  return (
    <span className="flex flex-col">
      <span>{issue.title}</span>
      <span className="tabular-nums">{dates.join(' → ')}</span>
      {isInverted && <span>{t(($) => $.gantt.inverted_dates_warning)}</span>}
    </span>
  )
}
