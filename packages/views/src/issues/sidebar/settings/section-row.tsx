/*
 * Renders one row of the sidebar settings: a drag handle, the section's name, an optional note and
 * a switch for its visibility. The row holds no state, and the list above it supplies the values
 * and handles the changes.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { dragHandle, dragItem } from '@quorvel/ui/drag/marks.ts'
import { GripVertical } from 'lucide-react'
import type { IssueSidebarSection } from '../sidebar-sections.ts'

interface SectionRowProps {
  id: IssueSidebarSection
  /**
   * Also names the handle and the switch for screen readers, as neither has text of its own.
   */
  label: string
  note?: string | undefined
  shown: boolean
  /** Whether the section can't be hidden. */
  locked: boolean
  /**
   * Gets the new visibility, so true means shown. The store keeps the opposite, and the list
   * converts it.
   */
  onShownChange: (shown: boolean) => void
}

/**
 * Locking affects the switch alone, so a locked section can still be dragged. The note, if there
 * is one, takes the free space to its left; otherwise the switch does, which keeps the switch at
 * the right edge.
 */
export function SectionRow({ id, label, note, shown, locked, onShownChange }: SectionRowProps) {
  const { t } = useT('issues')
  return (
    <li
      {...dragItem(id, { kind: 'issue-sidebar-section' })}
      className="relative flex h-8 items-center gap-1 rounded-sm pr-2 text-label font-normal data-dragged:z-10 data-dragged:bg-popover data-dragged:shadow-menu"
    >
      <button
        type="button"
        {...dragHandle}
        data-sidebar-settings-handle=""
        aria-label={t(($) => $.detail.sidebar_settings.drag_handle, { section: label })}
        className="flex h-full flex-none cursor-grab items-center rounded-sm px-1 text-faint-foreground hover:text-foreground"
      >
        <GripVertical size={14} aria-hidden />
      </button>
      <span className={cn('truncate', !shown && 'text-muted-foreground')}>{label}</span>
      {note && <span className="ml-auto flex-none pl-2 text-caption text-faint-foreground">{note}</span>}
      <Switch
        size="sm"
        className={cn(note ? 'ml-2' : 'ml-auto')}
        aria-label={label}
        checked={shown}
        disabled={locked}
        onCheckedChange={onShownChange}
      />
    </li>
  )
}
