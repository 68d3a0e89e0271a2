import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { coveredComments } from './log-order.ts'

interface RowShellProps {
  task: AgentTask
  /** Tooltip of the row. */
  title?: string | undefined
  /** Whether the content has more than one line. */
  multiline?: boolean
  /** Whether to show the run's issue. Set in lists with runs of several issues. */
  showIssue?: boolean
  children: ReactNode
}

/** Common layout for rows of active and past runs. */
export const RowShell = ({ task, title, multiline = false, showIssue = false, children }: RowShellProps) => (
  <div
    title={title || undefined}
    data-log-run={task.id}
    className={cn(
      'group/run relative flex min-h-8 gap-2 rounded-sm px-2 py-1.5 text-label font-normal hover:bg-surface-hover',
      multiline ? 'items-start' : 'items-center',
    )}
  >
    {task.agent_id ? (
      <ActorAvatar actorType="agent" actorId={task.agent_id} size="sm" profileRequiresDirectoryEntry enableHoverCard />
    ) : (
      <span className="size-5 flex-none rounded-full bg-muted" />
    )}
    {showIssue && (
      <span
        translate="no"
        title={task.issue_title}
        className="max-w-16 flex-none truncate font-mono text-caption leading-4.5 text-muted-foreground"
      >
        {task.issue_identifier ?? task.issue_id}
      </span>
    )}
    {children}
  </div>
)

interface RowStatusProps {
  title: string
  /** Allows several lines, for long amounts in credits. */
  wrap?: boolean
  children: ReactNode
}

/** Status at the end of a row. Hidden on hover to make room for the buttons. */
export const RowStatus = ({ title, wrap = false, children }: RowStatusProps) => (
  <span
    title={title}
    className={cn(
      'ml-auto flex flex-none items-center justify-end gap-1.5 text-right text-caption text-muted-foreground tabular-nums',
      'group-focus-within/run:invisible group-hover/run:invisible',
      wrap ? 'max-w-3/5 flex-wrap' : 'h-4.5 overflow-hidden whitespace-nowrap',
    )}
  >
    {children}
  </span>
)

/** Buttons of a row, shown on hover. On touch screens they are always visible next to the status. */
export const LogRowActions = ({ children }: { children: ReactNode }) => (
  <span
    className={cn(
      'flex flex-none items-center [@media(hover:hover)]:absolute [@media(hover:hover)]:top-1 [@media(hover:hover)]:right-1',
      'group-focus-within/run:opacity-100 group-hover/run:opacity-100',
      '[@media(hover:hover)]:not-group-focus-within/run:not-group-hover/run:opacity-0',
    )}
  >
    {children}
  </span>
)

/** Number of comments that a run answers, if it is more than one. */
export function TaskCommentCoverage({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const count = coveredComments(task)
  if (count < 2) return null
  return (
    <span className="flex-none text-caption text-faint-foreground">
      {t(($) => $.execution_log.included_comments, { count })}
    </span>
  )
}
