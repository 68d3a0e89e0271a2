import type { IssuePriority } from '@quorvel/core/types/issue.ts'

interface PriorityLook {
  /** How many of the icon's three bars are filled. */
  bars: number
  color: string
  badgeBg: string
  badgeText: string
}

const ink = { badgeBg: 'bg-transparent', badgeText: 'text-foreground' }

/** Only "urgent" has a colour. The others are shown by the number of filled bars. */
export const PRIORITY_CONFIG: Record<IssuePriority, PriorityLook> = {
  urgent: { bars: 0, color: 'text-priority-urgent', badgeBg: 'bg-warning-wash', badgeText: 'text-warning' },
  high: { ...ink, bars: 3, color: 'text-priority-high' },
  medium: { ...ink, bars: 2, color: 'text-priority-medium' },
  low: { ...ink, bars: 1, color: 'text-priority-low' },
  none: { bars: 0, color: 'text-priority-none', badgeBg: 'bg-transparent', badgeText: 'text-muted-foreground' },
}
