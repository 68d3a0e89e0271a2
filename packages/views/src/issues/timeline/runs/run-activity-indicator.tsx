import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { CirclePause, Clock } from 'lucide-react'

interface RunActivityIndicatorProps {
  status: AgentTask['status']
  /** Whether the row is in the viewport. */
  animate: boolean
}

/** The icon of a run that has not ended. */
export function RunActivityIndicator({ status, animate }: RunActivityIndicatorProps) {
  if (status === 'running' || status === 'dispatched')
    return <Spinner className="size-3.5" style={animate ? undefined : { animationPlayState: 'paused' }} />
  const Icon = status === 'waiting_local_directory' ? CirclePause : Clock
  return <Icon size={14} aria-hidden className="flex-none text-muted-foreground" />
}
