/*
 * Folds several queued runs into one button with the avatars and names of their agents and the
 * number of runs. A click toggles local state, and the function passed as children then renders
 * each run below the button.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { ChevronRight } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { AgentAvatarStack } from '../activity/agent-avatar-stack.tsx'

interface QueuedTasksGroupProps {
  tasks: readonly AgentTask[]
  /** Renders one run. */
  children: (task: AgentTask) => ReactNode
}

/** Collapsible row for several queued runs. */
export function QueuedTasksGroup({ tasks, children }: QueuedTasksGroupProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // Closed at first. The choice is lost when the group unmounts, for example when fewer than 3
  // runs are queued.
  const [open, setOpen] = useState(false)
  // Each agent once, in the order of their first runs. Runs of agents a, b and a give two avatars,
  // while the count still says 3. Without any agent, a plain circle takes their place.
  const agentIds = [...new Set(tasks.map(({ agent_id }) => agent_id).filter(Boolean))]
  // The results of `children` go straight into a list, so that function has to set the keys.
  return (
    <>
      <button
        type="button"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className="focus-inset flex min-h-8 w-full items-center gap-2 rounded-sm px-2 text-left text-label font-normal hover:bg-surface-hover"
      >
        {agentIds.length > 0 ? (
          <AgentAvatarStack agentIds={agentIds} />
        ) : (
          <span className="size-5 flex-none rounded-full bg-muted" />
        )}
        <span className="min-w-0 flex-1 truncate">{agentIds.map((id) => getActorName('agent', id)).join(', ')}</span>
        <span className="flex-none text-caption text-warning">
          {t(($) => $.execution_log.queued_count, { count: tasks.length })}
        </span>
        <ChevronRight
          size={14}
          aria-hidden
          className={cn(
            'flex-none text-muted-foreground transition-[rotate] motion-reduce:transition-none',
            open && 'rotate-90',
          )}
        />
      </button>
      {open && tasks.map(children)}
    </>
  )
}
