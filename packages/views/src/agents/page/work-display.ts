import type { AgentTaskStatus } from '@quorvel/core/types/task.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { CircleCheck, CircleX, Clock, Play } from 'lucide-react'
import type { ComponentType } from 'react'

interface TaskStatusDisplay {
  icon: ComponentType<{ className?: string }>
  /** The colour of the icon and the status text. */
  textClass: string
}

export const taskStatusConfig = {
  queued: { icon: Clock, textClass: 'text-muted-foreground' },
  dispatched: { icon: Play, textClass: 'text-info' },
  running: { icon: Spinner, textClass: 'text-brand' },
  completed: { icon: CircleCheck, textClass: 'text-success' },
  failed: { icon: CircleX, textClass: 'text-destructive' },
  cancelled: { icon: CircleX, textClass: 'text-muted-foreground' },
} satisfies Partial<Record<AgentTaskStatus, TaskStatusDisplay>>

/** Returns the icon and colour of a run's status. Deferred, waiting and unknown statuses look like queued ones. */
export const taskStatusDisplay = (status: string): TaskStatusDisplay =>
  Object.hasOwn(taskStatusConfig, status)
    ? taskStatusConfig[status as keyof typeof taskStatusConfig]
    : taskStatusConfig.queued

/** Colours of the activity chart, which stacks these parts from the bottom up. */
export const SPARKLINE_PARTS = {
  completed: { className: 'fill-brand', opacity: 0.6 },
  other: { className: 'fill-muted-foreground', opacity: 0.6 },
  failed: { className: 'fill-destructive', opacity: 1 },
  baseline: { className: 'fill-muted-foreground', opacity: 0.25 },
} as const

// Sizes for the list of finished runs on the agent's page.

/** The number of rows that are shown initially, and that are rendered before the list is measured. */
export const RECENT_INITIAL = 10
/** The number of rows that each click on "show more" adds. */
export const RECENT_PAGE = 20
/** The estimated height of a row in pixels, used until it is measured. */
export const RECENT_ROW_HEIGHT = 41
export const RECENT_SKELETON_ROWS = 4
