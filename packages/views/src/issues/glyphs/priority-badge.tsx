import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import { PRIORITY_CONFIG } from './priority-config.ts'
import { PriorityIcon } from './priority-icon.tsx'

/** A priority's icon and name in its color, for menus and pickers. */
export function PriorityBadge({ priority }: { priority: IssuePriority }) {
  const { t } = useT('issues')
  const { badgeBg, badgeText } = PRIORITY_CONFIG[priority]
  return (
    <span className={cn('-ml-1 inline-flex items-center gap-2 rounded-sm px-1 py-0.5', badgeBg, badgeText)}>
      <PriorityIcon priority={priority} inheritColor className="size-3" />
      {t(($) => $.priority[priority])}
    </span>
  )
}
