import type { StatusOption } from '@quorvel/core/issue-statuses/use-status-options.ts'
import { PRIORITY_DISPLAY_ORDER } from '@quorvel/core/issues/filters/dimensions.ts'
import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { PriorityBadge } from '../glyphs/priority-badge.tsx'
import { StatusIcon } from '../glyphs/status-icon.tsx'

interface StatusItemsProps extends Pick<MenuPrimitives, 'Item'> {
  options: readonly StatusOption[]
  /** Undefined if several issues have different ones. */
  current: string | undefined
  /** Called with the selected status, even if it is the current one. */
  onPick: (status: string) => void
}

export const StatusItems = ({ Item, options, current, onPick }: StatusItemsProps) =>
  options.map(({ key, label, category, color, icon }) => (
    <Item key={key} current={key === current} onClick={() => onPick(key)}>
      <StatusIcon status={key} {...{ category, color, icon }} className="size-3.5" />
      <span className="truncate">{label}</span>
    </Item>
  ))

interface PriorityItemsProps extends Pick<MenuPrimitives, 'Item'> {
  /** Undefined if several issues have different ones. */
  current: string | undefined
  /** Called with the selected priority, even if it is the current one. */
  onPick: (priority: IssuePriority) => void
}

export const PriorityItems = ({ Item, current, onPick }: PriorityItemsProps) =>
  PRIORITY_DISPLAY_ORDER.map((priority) => (
    <Item key={priority} current={priority === current} onClick={() => onPick(priority)}>
      <PriorityBadge priority={priority} />
    </Item>
  ))
