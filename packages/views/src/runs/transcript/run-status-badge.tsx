import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { CircleCheck, CircleX } from 'lucide-react'
import type { ReactNode } from 'react'
import { cancellationActorLabel, cancelReasonLabel } from '../run-reason-labels.ts'

const capitalize = (words: string) => words.replaceAll(/(^|[\s_-])\p{L}/gu, (start) => start.toUpperCase())

/** Status of a run. `isLive` wins over the status in `task`, which can be outdated. */
export function RunStatusBadge({ task, isLive }: { task: AgentTask; isLive: boolean }) {
  const { t } = useT('agents')
  const status = isLive ? 'running' : task.status
  switch (status) {
    case 'running':
      return (
        <StatusBadge variant="brand" icon={<Spinner className="size-3.5" />}>
          {t(($) => $.transcript.status_running)}
        </StatusBadge>
      )
    case 'completed':
      return (
        <StatusBadge variant="success" icon={<CircleCheck size={14} aria-hidden />}>
          {t(($) => $.transcript.status_completed)}
        </StatusBadge>
      )
    case 'failed':
      return (
        <StatusBadge variant="destructive" icon={<CircleX size={14} aria-hidden />}>
          {t(($) => $.transcript.status_failed)}
        </StatusBadge>
      )
    case 'cancelled': {
      const text = [
        cancellationActorLabel(task, t) ?? t(($) => $.transcript.status_cancelled),
        cancelReasonLabel(task, t),
      ]
        .filter(Boolean)
        .join(' · ')
      return (
        <TooltipHint label={text}>
          <StatusBadge variant="secondary" icon={<CircleX size={14} aria-hidden />} className="max-w-[45%]">
            {text}
          </StatusBadge>
        </TooltipHint>
      )
    }
    case 'dispatched':
      return <StatusBadge variant="brand">{t(($) => $.transcript.status_dispatched)}</StatusBadge>
    case 'queued':
      return <StatusBadge variant="secondary">{t(($) => $.transcript.status_queued)}</StatusBadge>
    case 'waiting_local_directory':
      return <StatusBadge variant="secondary">{t(($) => $.transcript.status_waiting)}</StatusBadge>
    default:
      return <StatusBadge variant="secondary">{capitalize(status)}</StatusBadge>
  }
}

interface StatusBadgeProps {
  variant: 'brand' | 'success' | 'destructive' | 'secondary'
  icon?: ReactNode
  className?: string
  children: string
}

const StatusBadge = ({ icon, className, children, ...props }: StatusBadgeProps) => (
  <Badge {...props} data-slot="run-status" className={cn('min-w-0 shrink', className)}>
    {icon}
    <span className="truncate">{children}</span>
  </Badge>
)
