import { paletteColor, paletteSlot } from '@quorvel/core/appearance/palette.ts'
import {
  isBuiltInIssueStatus,
  normalizeIssueStatusCategory,
  statusCategoryOfKey,
  type BuiltInIssueStatus,
} from '@quorvel/core/issues/status-category.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { STATUS_CONFIG } from './status-config.ts'
import { drawBuiltInStatus, drawCustomStatus } from './status-drawings.tsx'

const BUILT_IN_ICON_COLOR: Record<BuiltInIssueStatus, string> = {
  backlog: 'text-status-backlog',
  todo: 'text-status-todo',
  in_progress: 'text-status-in-progress',
  in_review: 'text-status-in-review',
  done: 'text-status-done',
  blocked: 'text-status-blocked',
  cancelled: 'text-status-cancelled',
}

export interface StatusIconProps {
  status: string
  /** The category, colour and icon are only needed for custom statuses. They come from the workspace's status catalog. */
  category?: string | null
  color?: string | null
  icon?: string | null
  /** Uses the text colour instead of the status's own colour. */
  inheritColor?: boolean
  className?: string
}

export function StatusIcon({ status, category, color, icon, inheritColor = false, className }: StatusIconProps) {
  const isBuiltIn = isBuiltInIssueStatus(status)
  const shownCategory = normalizeIssueStatusCategory(category) ?? statusCategoryOfKey(status)
  const ownColor = isBuiltIn ? undefined : color || undefined
  const token = isBuiltIn ? BUILT_IN_ICON_COLOR[status] : !ownColor && STATUS_CONFIG[shownCategory].iconColor
  return (
    <svg
      data-qv="status-icon"
      data-color={ownColor}
      data-palette={(ownColor && paletteSlot(ownColor)) ?? undefined}
      aria-hidden
      viewBox="0 0 14 14"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.5}
      strokeLinecap="round"
      strokeLinejoin="round"
      className={cn('size-4 flex-none', !inheritColor && token, className)}
      style={ownColor && !inheritColor ? { color: paletteColor(ownColor) } : undefined}
    >
      {isBuiltIn ? drawBuiltInStatus(status) : drawCustomStatus(icon, shownCategory)}
    </svg>
  )
}
