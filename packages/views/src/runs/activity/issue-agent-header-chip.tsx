/*
 * Shows in the issue header who is at work on the issue, with a card that lists the runs. The
 * outer component queries the tasks and takes the active ones from the execution log. The chip
 * groups these into units, which decide its label, its avatars and the boxes in the card. Opening
 * a transcript is reported up to the outer component, because the chip and its card are removed as
 * soon as no run is active.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { issueTasksOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { BorderBeam } from '@quorvel/ui/components/border-beam.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useRef, useState, type ReactNode } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { ActiveTaskRow } from '../log/active-task-row.tsx'
import { buildExecutionLog } from '../log/log-order.ts'
import { useHostedTranscript } from '../transcript/use-hosted-transcript.tsx'
import { AgentAvatarStack } from './agent-avatar-stack.tsx'
import { groupExecutionTasksByActor, type ExecutionUnit } from './execution-units.ts'
import { useIsKnownSquad } from './use-execution-units.ts'

/** Makes the chips in the issue header open their cards on hover. The delays are in milliseconds. */
export const CHIP_HOVER = { openOnHover: true, delay: 150, closeDelay: 200 }

export const chipClass =
  'relative flex h-(--button-height-sm) max-w-64 flex-none items-center gap-1.5 rounded-button-sm px-2 text-caption font-medium'

interface HandoffRound {
  agentId: string
  round: number
}

interface IssueAgentHeaderChipProps {
  issueId: string
  /** Called to scroll to a run in the issue's timeline. */
  onJumpToRun?: (taskId: string) => void
  /** Number of handoffs within the squad, and the agent that has the issue now. */
  handoffRound?: HandoffRound | undefined
}

/**
 * A shared constant, because a new empty list on each render would defeat the memo below while the
 * tasks are loading.
 */
const noTasks: AgentTask[] = []

/** Agents with active runs on an issue. Also holds the opened transcript, which must stay open when the run ends. */
export function IssueAgentHeaderChip({ issueId, ...chip }: IssueAgentHeaderChipProps) {
  const { data: tasks = noTasks } = useQuery(issueTasksOptions(issueId))
  const { active } = useMemo(() => buildExecutionLog(tasks), [tasks])
  const hosted = useHostedTranscript(tasks)
  return (
    <>
      {active.length > 0 && (
        <ActiveChip issueId={issueId} tasks={active} onTranscriptOpenChange={hosted.onOpenChange} {...chip} />
      )}
      {hosted.transcript}
    </>
  )
}

/**
 * The chip is rendered only with at least one active run, so the list is never empty.
 */
interface ActiveChipProps extends IssueAgentHeaderChipProps {
  /** The active runs of the issue, running ones first. */
  tasks: readonly AgentTask[]
  /**
   * A row reports just the last two values. The chip adds the task to which the row belongs.
   */
  onTranscriptOpenChange: (task: AgentTask, open: boolean, fromKeyboard: boolean) => void
}

function ActiveChip({ issueId, tasks, onJumpToRun, handoffRound, onTranscriptOpenChange }: ActiveChipProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const isKnownSquad = useIsKnownSquad()
  const [open, setOpen] = useState(false)
  const popup = useRef<HTMLDivElement>(null)
  // One running run is enough to make the whole chip look active. The queued wording and the faded
  // avatars appear if all runs are waiting.
  const isRunning = tasks.some(({ status }) => status === 'running')
  // An agent with several runs counts once, and runs without an agent id are left out.
  const agentIds = [...new Set(tasks.map(({ agent_id }) => agent_id).filter(Boolean))]
  const units = groupExecutionTasksByActor(tasks, isKnownSquad)
  const hasSquad = units.some(({ type }) => type === 'squad')
  // Used with two different numbers: the label counts units, the heading of the card counts
  // agents.
  const countText = (count: number) =>
    isRunning
      ? t(($) => $.agent_activity.hover_header, { count })
      : t(($) => $.agent_activity.hover_header_queued, { count })

  const [unit] = units
  // The round is named only if something is running, a single agent has all the active runs and
  // the handoff points to that agent. With Otis alone and round 3, the label ends in "round 3". If
  // Fern is active too, it does not. The result is the number or a falsy value, so a round of 0 is
  // not shown either.
  const round = isRunning && agentIds.length === 1 && handoffRound?.agentId === agentIds[0] && handoffRound?.round
  // Called only if there is exactly one unit, which is what makes the assertions on unit valid.
  // For a squad this gives the squad's name, even if a single member is active.
  const nameLabel = () => {
    const name = getActorName(unit!.type, unit!.id)
    const label = isRunning ? t(($) => $.agent_live.is_working, { name }) : t(($) => $.agent_live.is_queued, { name })
    return round ? t(($) => $.agent_live.is_working_round, { label, round }) : label
  }
  // Three runs by members of one squad form one unit, so the label names the squad. Two agents
  // working on their own form two units, so the label gives the number 2.
  const label = units.length === 1 ? nameLabel() : countText(units.length)

  // Draws the rows of one unit or of the whole list, so that runs inside and outside a squad's box
  // behave alike. Without onJumpToRun, the rows get no jump action.
  const rows = (own: readonly AgentTask[]) =>
    own.map((task) => (
      <ActiveTaskRow
        key={task.id}
        task={task}
        issueId={issueId}
        onTranscriptOpenChange={(isOpen, fromKeyboard) => onTranscriptOpenChange(task, isOpen, fromKeyboard)}
        onJump={
          onJumpToRun &&
          (() => {
            // The card closes first, so that it does not stay open over the timeline while the
            // page goes to the run.
            setOpen(false)
            onJumpToRun(task.id)
          })
        }
      />
    ))
  // With a squad, the heading of the card counts runs, because its agents are spread over boxes.
  // Otherwise it counts agents: two runs of Fern give 1. The content stays mounted while the card
  // is closed, so the state of its rows outlasts closing.
  return (
    <Popover open={open} onOpenChange={(next) => setOpen(next)}>
      <PopoverTrigger
        {...CHIP_HOVER}
        aria-label={label}
        className={cn(
          chipClass,
          round && 'max-w-80',
          isRunning ? 'bg-brand-wash text-info' : 'text-muted-foreground hover:bg-accent',
        )}
      >
        <AgentAvatarStack
          actors={units}
          opacity={isRunning ? 'full' : 'half'}
          className={cn(isRunning && '[--avatar-ring:var(--brand-wash)]')}
        />
        <span className="truncate max-md:hidden">{label}</span>
        {isRunning && <BorderBeam />}
      </PopoverTrigger>
      <PopoverContent
        ref={popup}
        // The first element is an avatar, whose profile card would open on focus and cover the runs.
        initialFocus={() => popup.current?.querySelector<HTMLElement>('[data-log-run] button') ?? true}
        align="end"
        keepMounted
        className="w-80 gap-1 overflow-y-auto p-1.5"
      >
        <p className="px-2 pt-1 text-caption text-muted-foreground">
          {hasSquad
            ? t(($) => $.agent_activity.hover_header_tasks, { count: tasks.length })
            : countText(agentIds.length)}
        </p>
        {hasSquad
          ? units.map((one) =>
              one.type === 'squad' ? <SquadRuns key={one.id} unit={one} rows={rows(one.tasks)} /> : rows(one.tasks),
            )
          : rows(tasks)}
      </PopoverContent>
    </Popover>
  )
}

/**
 * The rows come ready-made from the chip, which holds the handlers they need. The unit itself
 * supplies the squad's id and the number of its runs.
 */
function SquadRuns({ unit: { id, tasks }, rows }: { unit: ExecutionUnit; rows: ReactNode }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  return (
    <section className="rounded-sm border border-surface-border p-1">
      <h3 className="flex items-center gap-2 px-2 py-1 text-label">
        <ActorMark actorType="squad" actorId={id} size="sm" />
        <span className="min-w-0 flex-1 truncate">{getActorName('squad', id)}</span>
        <span className="text-caption text-muted-foreground">
          {t(($) => $.agent_activity.tasks_count, { count: tasks.length })}
        </span>
      </h3>
      {rows}
    </section>
  )
}
