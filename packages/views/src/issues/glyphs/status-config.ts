import type { IssueStatusCategory } from '@quorvel/core/types/issue.ts'

interface StatusLook {
  /** The icon's colour for custom statuses that have no colour of their own. */
  iconColor: string
  /** The background on hover, in pickers and menus. */
  hoverBg: string
  /** The background of the status's column on a board. */
  columnBg: string
}

// Only the icons of the statuses are coloured. Their backgrounds are neutral.
const quiet = { hoverBg: 'hover:bg-accent', columnBg: 'bg-surface-sunken' }

export const STATUS_CONFIG: Record<IssueStatusCategory, StatusLook> = {
  unstarted: { ...quiet, iconColor: 'text-status-todo' },
  started: { ...quiet, iconColor: 'text-status-in-progress' },
  done: { ...quiet, iconColor: 'text-status-done' },
  closed: { ...quiet, iconColor: 'text-status-cancelled' },
}
