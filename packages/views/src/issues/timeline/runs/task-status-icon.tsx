import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Ban, CircleCheck, CircleX } from 'lucide-react'

/** The icon of an ended run. */
export function TaskStatusIcon({ status }: { status: AgentTask['status'] }) {
  switch (status) {
    case 'completed':
      return <CircleCheck size={14} aria-hidden className="flex-none text-success" />
    case 'failed':
      return <CircleX size={14} aria-hidden className="flex-none text-destructive" />
    case 'cancelled':
      return <Ban size={14} aria-hidden className="flex-none text-muted-foreground" />
    default:
      return null
  }
}
