/*
 * Shows one agent run in a dialog: a header with agent, status and trigger, a summary with outcome
 * and timeline, and below them the list of steps with an inspector for the selected one. The
 * transcript items become steps, and the steps become rows in which longer series of calls of one
 * tool are folded into groups. The body owns the selection and the expanded groups, and both the
 * list and the timeline change the selection through it. The list gets new steps at once while the
 * summary gets a throttled copy, so the two can differ for a moment during a live run.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { parseTime } from '@quorvel/core/lib/time-of.ts'
import { useAtMostEvery } from '@quorvel/core/lib/use-at-most-every.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { useMediaQuery } from '@quorvel/ui/hooks/use-media-query.ts'
import { memo, useCallback, useEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { AttributionBadge } from '../attribution-badge.tsx'
import { useTriggerText } from '../run-labels.ts'
import { TERMINAL_STATUSES } from '../run-statuses.ts'
import { buildSteps, groupSteps, type CallStep, type MessageStep } from './build-steps.ts'
import { UNREAD_TRANSCRIPT, type TranscriptItem } from './build-timeline.ts'
import { ContextReceiptButton } from './context-receipt-button.tsx'
import { RunDetailsButton, RunOutcomeRow, RunTriggerRow } from './run-facts.tsx'
import { buildLanes, stepAtOffset, toolKindTotals } from './run-lanes.ts'
import { buildRunOutcome } from './run-outcome.ts'
import { RunStatusBadge } from './run-status-badge.tsx'
import { RunTimeline } from './run-timeline.tsx'
import { StepInspector } from './step-inspector.tsx'
import { StepInspectorDrawer } from './step-inspector-drawer.tsx'
import { StepList, type StepListHandle } from './step-list.tsx'
import { useTraceIssueLabels } from './trace-issue-labels.ts'

export interface AgentTranscriptDialogProps {
  open: boolean
  /**
   * Changes that come from the dialog itself pass only `open`, so `fromKeyboard` is undefined for
   * them.
   */
  onOpenChange: (open: boolean, fromKeyboard?: boolean) => void
  task: AgentTask
  /**
   * Pass `UNREAD_TRANSCRIPT` itself if loading failed. It is compared by identity, so another
   * empty array reads as a run without messages.
   */
  items: readonly TranscriptItem[]
  /** If empty, the name is looked up in the workspace. */
  agentName: string
  /** Whether the run is active. New items are then added to `items`. */
  isLive: boolean
  /** Whether the focus returns to the button that opened the dialog when it closes. */
  finalFocus: boolean
  headerSlot?: ReactNode
  /**
   * Called from an effect, so after rendering, when the task carries a purge time.
   */
  onTranscriptPurged?: (() => void) | undefined
}

/** Transcript of a run: its trigger, outcome and steps. */
export function AgentTranscriptDialog({ open, onOpenChange, finalFocus, ...body }: AgentTranscriptDialogProps) {
  const popup = useRef<HTMLDivElement>(null)
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent
        ref={popup}
        // The keyboard can then scroll the steps. The first button would open its tooltip, and Escape would only close that.
        initialFocus={() => popup.current?.querySelector<HTMLElement>('[data-tab-scroll-root=transcript]') ?? true}
        finalFocus={finalFocus}
        className="flex h-[calc(100%-2rem)] max-h-[60rem] flex-col gap-0 overflow-hidden p-0 sm:max-w-[72rem]"
      >
        <TranscriptBody {...body} />
      </DialogContent>
    </Dialog>
  )
}

/** Limits how often the summary renders, because its timeline can have thousands of segments. */
const SUMMARY_INTERVAL_MS = 1000

type TranscriptBodyProps = Omit<AgentTranscriptDialogProps, 'open' | 'onOpenChange' | 'finalFocus'>

function TranscriptBody({ task, items, agentName, isLive, headerSlot, onTranscriptPurged }: TranscriptBodyProps) {
  const isPurged = Boolean(task.transcript_purged_at)
  // A purged run shows no steps, even if `items` still holds some. The memo also keeps the step
  // objects stable between renders, which the memos for the rows and the summary rely on.
  const steps = useMemo(() => buildSteps(isPurged ? [] : items), [items, isPurged])
  const rows = useMemo(() => groupSteps(steps), [steps])
  const summarized = useAtMostEvery(steps, SUMMARY_INTERVAL_MS)
  const formatText = useTraceIssueLabels(useWorkspaceId(), task.issue_id || undefined, items)
  // A run with neither a start nor a dispatch time counts from its first step. Without steps there
  // is no start to count from.
  const runStartMs = parseTime(task.started_at ?? task.dispatched_at ?? steps[0]?.startedAt)

  // Holds the `seq` and not the step, because `buildSteps` creates new objects whenever `items`
  // changes. Looking the step up again on each render lets an open inspector show the result of a
  // call as soon as it arrives.
  const [selectedSeq, select] = useState<number>()
  // A group is known by the `seq` of its first call. Calls 4, 5 and 6 form group 4, which stays
  // expanded when call 7 joins it.
  const [expandedGroups, setExpandedGroups] = useState<readonly number[]>([])
  // Searches the steps and not the rows, so that a call inside a group is found too. If no step
  // has this `seq` any more, nothing is selected and the inspector goes away.
  const selected = selectedSeq === undefined ? undefined : steps.find(({ seq }) => seq === selectedSeq)
  const list = useRef<StepListHandle>(null)
  // For jumps from the timeline, where the step may be out of view in the list. Clicks in the list
  // use `select` alone. The callback has to keep its identity, or the memoized summary would
  // render with every message.
  const show = useCallback((seq: number) => {
    select(seq)
    list.current?.reveal(seq)
  }, [])

  // Read through a ref so that the effect depends on `isPurged` alone. A parent that passes a new
  // function on each render doesn't cause another call.
  const tellPurged = useRef(onTranscriptPurged)
  useEffect(() => {
    if (isPurged) tellPurged.current?.()
  }, [isPurged])

  const emptyText = useEmptyText(task, items)
  const isMobile = useIsMobile()
  const reduceMotion = useMediaQuery('(prefers-reduced-motion: reduce)')
  return (
    <>
      <header className="flex flex-none flex-col gap-2.5 border-b border-border px-5 py-3.5">
        <TranscriptHeader task={task} agentName={agentName} isLive={isLive} headerSlot={headerSlot} />
        <RunTriggerRow task={task} />
        <RunSummary steps={summarized} task={task} selectedAt={selected?.startedAt} onSeek={show} />
      </header>
      <div className="relative flex min-h-0 flex-1">
        <StepList
          ref={list}
          rows={rows}
          emptyText={emptyText}
          isLive={isLive}
          formatText={formatText}
          runStartMs={runStartMs}
          selectedSeq={selected?.seq}
          onSelect={select}
          expandedGroups={expandedGroups}
          onToggleGroup={(seq) => setExpandedGroups((groups) => toggled(groups, seq))}
        />
        <StepInspectorDrawer isMobile={isMobile} reduceMotion={reduceMotion}>
          {selected && <StepInspector step={selected} runStartMs={runStartMs} onClose={() => select(undefined)} />}
        </StepInspectorDrawer>
      </div>
    </>
  )
}

/**
 * Picks the text for a list without steps. The purge is checked first, because it explains the
 * missing steps whatever `items` holds. A status that isn't terminal, which includes "deferred",
 * gets the text for a live run.
 */
function useEmptyText({ status, transcript_purged_at }: AgentTask, items: readonly TranscriptItem[]): string {
  const { t } = useT('agents')
  if (transcript_purged_at) return t(($) => $.transcript.purged)
  if (items === UNREAD_TRANSCRIPT) return t(($) => $.transcript.load_failed)
  return TERMINAL_STATUSES.has(status) ? t(($) => $.transcript.empty) : t(($) => $.transcript.empty_live)
}

/**
 * `memo` compares these shallowly. `selectedAt` is a string, so a rebuilt step with the same start
 * time doesn't cause a render, as passing the step itself would.
 */
interface RunSummaryProps {
  steps: readonly (CallStep | MessageStep)[]
  task: AgentTask
  /** The time at which the selected step started. */
  selectedAt: string | undefined
  onSeek: (seq: number) => void
}

/** Outcome and timeline of a run. Separate from the list, which renders for every message. */
const RunSummary = memo(function RunSummary({ steps, task, selectedAt, onSeek }: RunSummaryProps) {
  const outcome = useMemo(() => buildRunOutcome(steps), [steps])
  // Has no fallback to the first step, unlike the start that the body passes to the list.
  // `buildLanes` gets undefined if the run was never started or dispatched.
  const runStart = task.started_at ?? task.dispatched_at
  const lanes = useMemo(() => buildLanes(steps, runStart, task.completed_at), [steps, runStart, task.completed_at])
  const toolKinds = useMemo(() => toolKindTotals(steps), [steps])
  // The timeline works with offsets from `lanes.axisStart`, not with clock times. With an axis
  // start of 10,000 ms, a step that started at 12,500 ms is marked at 2,500 ms.
  const selectedMs = parseTime(selectedAt)
  return (
    <>
      <RunOutcomeRow outcome={outcome} branch={task.branch_name} />
      {lanes && (
        <RunTimeline
          lanes={lanes}
          toolKinds={toolKinds}
          selectedOffsetMs={selectedMs === undefined ? undefined : selectedMs - lanes.axisStart}
          onSeek={(offsetMs) => {
            // Searches the same throttled steps that the lanes were built from, so the offset and
            // the steps belong together. If no step is found there, the selection stays as it is.
            const step = stepAtOffset(steps, lanes, offsetMs)
            if (step) onSeek(step.seq)
          }}
        />
      )}
    </>
  )
})

type TranscriptHeaderProps = Pick<TranscriptBodyProps, 'task' | 'agentName' | 'isLive' | 'headerSlot'>

function TranscriptHeader({ task, agentName, isLive, headerSlot }: TranscriptHeaderProps) {
  const { t } = useT('agents')
  const { getActorName } = useActorName()
  // `||` and not `??`, because callers pass an empty name to ask for the lookup.
  const name = agentName || getActorName('agent', task.agent_id)
  // Without the summary, because the full request is shown below.
  const trigger = useTriggerText({ ...task, trigger_summary: undefined })
  return (
    <div className="flex h-8 items-center gap-3 pr-9">
      {task.agent_id && (
        <ActorAvatar actorType="agent" actorId={task.agent_id} name={name} size="md" profileLink={false} />
      )}
      <DialogTitle aria-label={t(($) => $.transcript.title, { name })} className="min-w-12 truncate text-title-sm">
        {name}
      </DialogTitle>
      <RunStatusBadge task={task} isLive={isLive} />
      <p className="flex min-w-0 flex-1 items-center gap-3 text-caption text-muted-foreground">
        <span className="truncate">{trigger}</span>
        <AttributionBadge attribution={task.attribution} variant="inline" />
      </p>
      <div className="flex flex-none items-center">
        {headerSlot}
        <RunDetailsButton task={task} />
        <ContextReceiptButton taskId={task.id} open />
      </div>
    </div>
  )
}
