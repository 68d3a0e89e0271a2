import type { IssueStatusCategory } from '@quorvel/core/types/issue.ts'

interface StatusLook {
  /** The glyph of a status that the workspace made and gave no colour. */
  iconColor: string
  /** Under the pointer, in pickers and menus. */
  hoverBg: string
  /** The ground of a status's column. */
  columnBg: string
}

// Colour belongs to the glyphs alone; the page around them stays paper.
const quiet = { hoverBg: 'hover:bg-accent', columnBg: 'bg-surface-sunken' }

export const STATUS_CONFIG: Record<IssueStatusCategory, StatusLook> = {
  unstarted: { ...quiet, iconColor: 'text-status-todo' },
  started: { ...quiet, iconColor: 'text-status-in-progress' },
  done: { ...quiet, iconColor: 'text-status-done' },
  closed: { ...quiet, iconColor: 'text-status-cancelled' },
}
