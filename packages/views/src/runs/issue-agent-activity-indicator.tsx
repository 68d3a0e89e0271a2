/*
 * Shows in one small cue what agents are doing on an issue, or what the issue is waiting for. A
 * list passes in `activity` and its page's texts, whereas a single place passes `issueId` and
 * `OwnActivity` runs the queries. Both paths end in `ActivityCue`, which prefers running runs,
 * then queued ones, then the next wakeup, and finally the paused notice. It adds a count of
 * upcoming wakeups and, unless turned off, a hover card with everything.
 */
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { selectIssueTasks } from '@quorvel/core/agents/issue-tasks.ts'
import { pausedWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { workspaceWakeupSummariesOptions } from '@quorvel/core/issue-wakeups/wakeup-summaries.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { IssueWakeup, WakeupSummary } from '@quorvel/core/types/wakeup.ts'
import { DeferredHoverCard } from '@quorvel/ui/components/deferred-hover-card.tsx'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import type { AvatarSize } from '@quorvel/ui/lib/avatar.ts'
import { useQuery } from '@tanstack/react-query'
import { Bell, Clock, TriangleAlert } from 'lucide-react'
import { memo, useCallback, type ReactNode } from 'react'
import type { PageFacts } from '../issues/surface/facts/page-facts.ts'
import { useWakeupText } from '../issue-wakeups/use-wakeup-text.ts'
import type { WakeupText } from '../issue-wakeups/wakeup-text.ts'
import { AgentAvatarStack } from './activity/agent-avatar-stack.tsx'
import { groupExecutionTasksByActor } from './activity/execution-units.ts'
import { IssueActivityCard } from './activity/issue-activity-card.tsx'
import { useIsKnownSquad } from './activity/use-execution-units.ts'
import type { IssueActivity } from './issue-activity.ts'

interface CueProps {
  size?: AvatarSize
  /** Lists all runs and wakeups in a hover card. */
  hoverCard?: boolean
  /** Shows only an icon. */
  compact?: boolean
}

interface FedProps extends CueProps {
  /** From `useActivityByIssue`, which a list calls once for all its issues. */
  activity: IssueActivity | undefined
  /**
   * Passed in so that the cues of a list don't each have to call the translation and wakeup hooks.
   */
  page: Pick<PageFacts, 't' | 'wakeupText'>
}

interface ReadingProps extends CueProps {
  issueId: string
}

/** Working agents of an issue, or what its next wakeup waits for. With `issueId` instead of `activity`, it fetches the data itself. */
export const IssueAgentActivityIndicator = memo(function IssueAgentActivityIndicator(props: FedProps | ReadingProps) {
  // The presence of the key decides, not its value: passing `issueId={undefined}` would still end
  // up here. The hooks that fetch are in a separate component, so they don't run for cues that are
  // given their data.
  if ('issueId' in props) return <OwnActivity {...props} />
  const { activity, page, ...cue } = props
  return activity ? <ActivityCue activity={activity} {...cue} t={page.t} wakeupText={page.wakeupText} /> : null
})

function OwnActivity({ issueId, ...cue }: ReadingProps) {
  const { t } = useT('issues')
  const wakeupText = useWakeupText()
  const ws = useWorkspaceId()
  // The selectors are memoized because the query runs `select` again whenever it gets a new
  // function. They narrow the workspace's lists to this issue, while the queries themselves are
  // set up per workspace.
  const selectTasks = useCallback((tasks: AgentTask[]) => selectIssueTasks(tasks, issueId), [issueId])
  const selectOwn = useCallback(
    (rules: WakeupSummary[]) => rules.filter(({ issue_id }) => issue_id === issueId),
    [issueId],
  )
  // Reduces the list to a boolean, as the cue only needs to know whether the issue has a paused
  // wakeup.
  const selectPaused = useCallback(
    (rules: IssueWakeup[]) => rules.some(({ issue_id }) => issue_id === issueId),
    [issueId],
  )
  const { data: tasks } = useQuery({ ...agentTaskSnapshotOptions(ws), select: selectTasks })
  const { data: wakeups = [] } = useQuery({ ...workspaceWakeupSummariesOptions(ws), select: selectOwn })
  const { data: isPaused = false } = useQuery({ ...pausedWakeupsOptions(ws), select: selectPaused })
  // `tasks` is undefined until the query has data, so both lists start out empty.
  const { running = [], queued = [] } = tasks ?? {}
  // Also covers the time before anything has loaded. An issue with nothing but a paused wakeup
  // passes this check and gets a cue.
  if (running.length + queued.length + wakeups.length === 0 && !isPaused) return null
  return <ActivityCue activity={{ running, queued, wakeups, isPaused }} t={t} wakeupText={wakeupText} {...cue} />
}

interface ActivityCueProps extends CueProps {
  activity: IssueActivity
  t: Lookup
  wakeupText: WakeupText
}

/**
 * Pointer delays of the hover card. Keyboard focus doesn't wait, as `focusDelay` is 0.
 */
const [OPEN_DELAY_MS, CLOSE_DELAY_MS] = [900, 150]

function ActivityCue({ activity, t, wakeupText, size, hoverCard = true, compact = false }: ActivityCueProps) {
  const { running, queued, wakeups } = activity
  // Queued runs are shown only when none is running. The two are never mixed in the avatar stack.
  const runs = running.length > 0 ? running : queued
  // Each summary carries the issue's total, so the first is enough. The length of the list could
  // be too low.
  const count = wakeups[0]?.active_count ?? 0
  // Looks at the queued runs too, even when only the running ones are drawn.
  const isWoken = [...running, ...queued].some(({ wakeup_id }) => wakeup_id)
  // The last branch is reached without runs or wakeups and doesn't check `isPaused`, so callers
  // must not pass an activity that is empty and not paused.
  const state =
    running.length > 0
      ? t(($) => $.agent_activity.status_running)
      : queued.length > 0
        ? t(($) => $.agent_activity.status_queued)
        : wakeups[0]
          ? wakeupText.waiting(wakeups[0])
          : t(($) => $.wakeups.wait.paused)
  // The cue has the role of an image, so its content isn't read out and this label has to say
  // everything, also in compact form. Parts that don't apply are `false` and get filtered out.
  const label = [
    state,
    isWoken && t(($) => $.wakeups.triggered_by_wakeup),
    count > 0 && t(($) => $.wakeups.upcoming, { count }),
  ]
  // Without runs, the first wakeup is already drawn by `Waiting`, so the number leaves it out: a
  // total of 3 gives +2, but +3 beside runs. `hasBell` is true in that case as well, because
  // `Waiting` brings its own icon.
  const cue = (
    <span role="img" aria-label={label.filter(Boolean).join(' · ')} className={cueClass}>
      {runs.length > 0 ? (
        <Runs runs={runs} isRunning={running.length > 0} state={state} size={size} compact={compact} />
      ) : (
        <Waiting first={wakeups[0]} text={state} compact={compact} />
      )}
      {!compact && isWoken && <Bell size={12} />}
      {!compact && (
        <WakeupCount
          count={runs.length > 0 ? count : count - 1}
          hasBell={isWoken || runs.length === 0}
          title={t(($) => $.wakeups.upcoming, { count })}
        />
      )}
    </span>
  )
  if (!hoverCard) return cue
  return (
    <DeferredHoverCard
      content={<IssueActivityCard activity={activity} />}
      openDelay={OPEN_DELAY_MS}
      closeDelay={CLOSE_DELAY_MS}
      focusDelay={0}
      align="end"
      className="inline-flex min-w-0 rounded-xs"
      contentClassName="w-80"
    >
      {cue}
    </DeferredHoverCard>
  )
}

const cueClass = 'inline-flex min-w-0 items-center gap-1 text-caption text-muted-foreground tabular-nums'

interface RunsProps extends Pick<CueProps, 'size' | 'compact'> {
  runs: readonly AgentTask[]
  isRunning: boolean
  state: string
}

/**
 * `useIsKnownSquad` has to stay above the compact return, so that the order of hooks doesn't
 * depend on `compact`. The full form turns the runs into actors, so the stack need not have one
 * avatar per run.
 */
function Runs({ runs, isRunning, state, size = 'xs', compact }: RunsProps): ReactNode {
  const isKnownSquad = useIsKnownSquad()
  if (compact) return <Spinner waiting={!isRunning} className="size-3.5" />
  return (
    <>
      <AgentAvatarStack
        actors={groupExecutionTasksByActor(runs, isKnownSquad)}
        size={size}
        opacity={isRunning ? 'full' : 'half'}
        className="[--avatar-ring:var(--surface)]"
      />
      <ShimmerText active={isRunning}>{state}</ShimmerText>
    </>
  )
}

interface WaitingProps extends Pick<CueProps, 'compact'> {
  first: WakeupSummary | undefined
  text: string
}

/** For an issue without active runs: what its next wakeup waits for. */
function Waiting({ first, text, compact }: WaitingProps) {
  // No `first` means that the issue is only paused, which gets the warning icon and colour.
  // Wakeups for an event get a bell, and all other kinds a clock.
  const Icon = !first ? TriangleAlert : first.kind === 'event' ? Bell : Clock
  return (
    <span className={cn('inline-flex min-w-0 items-center gap-1', !first && 'text-destructive')}>
      <Icon size={14} className="flex-none" />
      {!compact && <span className="max-w-40 truncate">{text}</span>}
    </span>
  )
}

/**
 * Renders nothing for 0 or less. That includes the -1 of an issue that is only paused, where the
 * caller subtracts 1 from a total of 0.
 */
const WakeupCount = ({ count, hasBell, title }: { count: number; hasBell: boolean; title: string }) =>
  count > 0 && (
    <span title={title} className="inline-flex flex-none items-center gap-0.5">
      {!hasBell && <Bell size={12} />}+{count}
    </span>
  )
