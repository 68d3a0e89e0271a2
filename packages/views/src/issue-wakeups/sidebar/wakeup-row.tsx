import type { WakeupRearm } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { isActiveWakeupRun } from '@quorvel/core/issue-wakeups/wakeup-runs.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import type { ReactNode } from 'react'
import { useWakeupDialogs } from '../rule/wakeup-dialogs.tsx'
import { WakeupGlyph } from '../wakeup-glyph.tsx'
import { WakeupDetail } from './wakeup-detail.tsx'

export interface WakeupRowProps {
  workspaceId: string
  wakeup: IssueWakeup
  /** The rule's active run, else its last run. */
  task: AgentTask | undefined
  /** The run that the rule watches, if it watches a single one. */
  sourceTask: AgentTask | undefined
  pending: boolean
  closed: boolean
  /** Leaves out the agent's name, because the rule wakes the issue's assignee. */
  agentAssumed: boolean
  onDisable: () => void
  onEnable: (input?: WakeupRearm) => Promise<unknown>
  /** Whether the details are open. */
  open: boolean
  onOpenChange: (open: boolean) => void
}

const Line = ({ className, children }: { className?: string; children: ReactNode }) => (
  <span className={cn('text-caption text-muted-foreground', className)}>{children}</span>
)

/** One rule. A click opens its details. */
export function WakeupRow(props: WakeupRowProps) {
  const { wakeup, task, pending, closed, agentAssumed, open, onOpenChange } = props
  const { t } = useT('issues')
  const { text } = useWakeupDialogs()
  const status = task?.status ?? wakeup.last_task_status
  const isActive = isActiveWakeupRun(status)
  const summary = text.summary(wakeup, closed, agentAssumed)
  const paused = text.paused(wakeup)
  const state = text.runState(status)
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      <PopoverTrigger
        aria-busy={pending}
        className="flex w-full items-start gap-2 rounded-sm px-2 py-1.5 text-left hover:bg-surface-hover data-popup-open:bg-surface-hover"
      >
        <WakeupGlyph wakeup={wakeup} size={14} className="mt-0.5 flex-none text-muted-foreground" />
        <span className="flex min-w-0 flex-col">
          <span className="line-clamp-2 text-label font-normal">{text.trigger(wakeup, true)}</span>
          {summary && <Line>{summary}</Line>}
          {status && (isActive || status !== 'completed') && (
            <Line>
              {isActive || wakeup.mode === 'once'
                ? t(($) => $.wakeups.execution_summary, { state })
                : t(($) => $.wakeups.recent_execution, { state })}
            </Line>
          )}
          {isActive && (wakeup.disabled_at || closed) && <Line>{t(($) => $.wakeups.stopped_running)}</Line>}
          {paused && <Line className="text-warning">{paused}</Line>}
          {wakeup.last_error && <Line className="text-destructive">{t(($) => $.wakeups.needs_attention)}</Line>}
        </span>
      </PopoverTrigger>
      <PopoverContent side="left" align="start" sideOffset={12} className="w-96 overflow-y-auto">
        <WakeupDetail {...props} />
      </PopoverContent>
    </Popover>
  )
}
