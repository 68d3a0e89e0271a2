import { isActiveCommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { issueTimelineOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronRight } from 'lucide-react'
import { useCallback, useMemo, useState, type ReactNode } from 'react'
import { groupSteps } from '../../../runs/transcript/build-steps.ts'
import { deliveredSteers, interleaveSteers } from './delivered-steers.ts'
import { InlineSteer } from './inline-steer.tsx'
import { InlineStep, ShowEarlier } from './inline-step.tsx'
import { useInlineCommentRunState, type InlineCommentRunState } from './use-inline-comment-run-state.ts'
import { useRunSteps } from './use-run-steps.ts'

/** How many steps of a run in progress are shown while it is collapsed. */
const LATEST_ROWS = 5
/** Enough messages for these rows, although text arrives in small chunks. */
const LATEST_MESSAGES = 300
const ROWS_A_PAGE = 60

/** The latest steps of a run in progress, or all steps when expanded. The transcript of an ended run is only fetched once it is expanded. */
export function RunSteps({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const view = useInlineCommentRunState(task.id)
  if (task.status === 'running' || view.expanded) return <ShownSteps task={task} view={view} />
  return isActiveCommentRun(task) ? null : <StepsToggle view={view}>{t(($) => $.inline_run.show_steps)}</StepsToggle>
}

interface StepsToggleProps {
  view: InlineCommentRunState
  children: ReactNode
}

const StepsToggle = ({ view: { expanded, setExpanded, disclosure }, children }: StepsToggleProps) => (
  <button
    type="button"
    aria-expanded={expanded}
    onClick={(event) => {
      disclosure.onTrigger(event)
      setExpanded(!expanded)
    }}
    className="flex h-6.5 w-fit items-center gap-2 rounded-sm text-caption text-muted-foreground hover:text-foreground"
  >
    <ChevronRight
      ref={disclosure.chevronRef}
      size={14}
      aria-hidden
      className={cn('flex-none text-faint-foreground', expanded && 'rotate-90')}
    />
    {children}
  </button>
)

function ShownSteps({ task, view }: { task: AgentTask; view: InlineCommentRunState }) {
  const { t } = useT('issues')
  const { expanded, disclosure } = view
  const isWorking = task.status === 'running'
  const { steps, formatText, isCut, isLoading } = useRunSteps(task, {
    enabled: true,
    ...(!expanded && { limit: LATEST_MESSAGES }),
  })
  const [limit, setLimit] = useState(ROWS_A_PAGE)
  const rows = useMemo(() => groupSteps(steps), [steps])
  const shown = rows.slice(expanded ? -limit : -LATEST_ROWS)
  const hidden = rows.length - shown.length
  const hasEarlier = isCut || hidden > 0

  const { id } = task
  const readSteers = useCallback((entries: TimelineEntry[]) => deliveredSteers(entries, id), [id])
  const { data: steers = [] } = useQuery({
    ...issueTimelineOptions(task.issue_id),
    // Disabled, because the issue's page already fetches the timeline.
    enabled: false,
    select: readSteers,
  })
  return (
    <div className="flex flex-col">
      {(expanded || hasEarlier) && (
        <StepsToggle view={view}>
          {isCut || steps.length === 0
            ? t(($) => $.inline_run.show_steps)
            : t(($) => $.inline_run.steps, { count: steps.length })}
          {isLoading && <Spinner className="size-3.5" />}
        </StepsToggle>
      )}
      <div ref={disclosure.contentRef}>
        {expanded && hidden > 0 && (
          <ShowEarlier
            label={t(($) => $.inline_run.show_earlier, { count: hidden })}
            onClick={() => setLimit(limit + ROWS_A_PAGE)}
          />
        )}
        {interleaveSteers(shown, steers, hasEarlier).map(({ row, steer }) =>
          steer ? (
            <InlineSteer key={steer.id} steer={steer} />
          ) : (
            <InlineStep key={row.seq} row={row} live={isWorking} formatText={formatText} />
          ),
        )}
      </div>
    </div>
  )
}
