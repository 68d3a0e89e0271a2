import type { AgentTaskStatus } from '@quorvel/core/types/task.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { CircleCheck, CircleX, Clock, Play } from 'lucide-react'
import type { ComponentType } from 'react'

interface TaskStatusDisplay {
  icon: ComponentType<{ className?: string }>
  /** For the sign and the word. */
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

/** How a run's state looks in an agent's work. A run that waits for something else, or in a state that is new here, looks queued. */
export const taskStatusDisplay = (status: string): TaskStatusDisplay =>
  Object.hasOwn(taskStatusConfig, status)
    ? taskStatusConfig[status as keyof typeof taskStatusConfig]
    : taskStatusConfig.queued

/** One column a day, from the bottom up. */
export const SPARKLINE_PARTS = {
  completed: { className: 'fill-brand', opacity: 0.6 },
  other: { className: 'fill-muted-foreground', opacity: 0.6 },
  failed: { className: 'fill-destructive', opacity: 1 },
  baseline: { className: 'fill-muted-foreground', opacity: 0.25 },
} as const

// The list of finished runs.

/** Rows at first, and rows drawn before anything is measured. */
export const RECENT_INITIAL = 10
/** Rows that each "show more" adds. */
export const RECENT_PAGE = 20
/** In pixels, until a row is measured. */
export const RECENT_ROW_HEIGHT = 41
export const RECENT_SKELETON_ROWS = 4

const ENTER_VELOCITY = 2000
const EXIT_VELOCITY = 300
/** Between these speeds of scrolling, light stand-ins take the place of rows. */
export const RECENT_SCROLL_SEEK = {
  enter: (velocity: number) => Math.abs(velocity) > ENTER_VELOCITY,
  exit: (velocity: number) => Math.abs(velocity) < EXIT_VELOCITY,
}
