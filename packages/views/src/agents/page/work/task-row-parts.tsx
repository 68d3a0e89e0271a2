import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import type { ReactNode } from 'react'

/** A run's title. Its tooltip says why the run was started. */
export function TaskTitle({ task: { trigger_summary: summary }, title }: { task: AgentTask; title: string }) {
  const { t } = useT('agents')
  const text = <span className="truncate">{title}</span>
  if (!summary) return text
  return (
    <DeferredTooltip
      content={
        <span className="flex max-w-72 flex-col">
          <span className="text-micro opacity-70">{t(($) => $.tab_body.activity.triggered_by)}</span>
          <span className="line-clamp-6 whitespace-pre-line">{summary}</span>
        </span>
      }
      trigger={text}
    />
  )
}

/** The buttons of a row. They are visible while the row is hovered or focused, and always on touch screens. */
export const TaskRowActions = ({ children }: { children: ReactNode }) => (
  <div
    className={cn(
      'flex flex-none items-center opacity-0 transition-opacity duration-100',
      'group-focus-within/task:opacity-100 group-hover/task:opacity-100 motion-reduce:transition-none',
      '[@media(hover:none)]:gap-2 [@media(hover:none)]:opacity-100',
    )}
  >
    {children}
  </div>
)
