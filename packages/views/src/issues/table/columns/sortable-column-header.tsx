/*
 * Shows a column's label, with an arrow if the table is sorted by it, and makes it the button of a
 * menu. The props decide what the menu offers: sorting needs `sortField`, hiding needs `onHide`,
 * and with neither the label is plain text. No sorting is stored here; a choice goes to the
 * callbacks, and the arrow follows the props.
 */
import type { IssueSortField, SortDirection } from '@quorvel/core/issues/stores/view-state.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { ArrowDown, ArrowUp, EyeOff } from 'lucide-react'
import { DeferredPopup } from '../../../popups/deferred-popup.tsx'

interface SortableColumnHeaderProps {
  label: string
  /** Undefined if the table can't be sorted by this column. */
  sortField: IssueSortField | undefined
  /**
   * The table's current sorting, which can belong to another column.
   */
  sortBy: IssueSortField
  sortDirection: SortDirection
  onSort: (field: IssueSortField, direction: SortDirection) => void
  /**
   * Undefined if the column can't be hidden.
   */
  onHide?: () => void
  texts: { ascending: string; descending: string; hide: string }
}

/** A column's header, which opens a menu with the column's actions. */
export function SortableColumnHeader({
  label,
  sortField,
  sortBy,
  sortDirection,
  onSort,
  onHide,
  texts,
}: SortableColumnHeaderProps) {
  const isSorted = sortField !== undefined && sortField === sortBy
  // Chosen in each header but drawn only in the sorted one. With `sortBy` as `priority` and the
  // direction `asc`, the priority header gets an upward arrow and the others get none.
  const Arrow = sortDirection === 'asc' ? ArrowUp : ArrowDown
  const content = (
    <>
      <span className="truncate">{label}</span>
      {isSorted && <Arrow size={12} className="flex-none" />}
    </>
  )
  if (!sortField && !onHide) return <span className="flex min-w-0 items-center gap-1">{content}</span>
  // Given to both `DeferredPopup` and the menu's own trigger, so the header looks the same
  // whichever of them renders it. The negative margin cancels the padding, which keeps the label
  // in line with headers that are plain text.
  const button = (
    <button
      type="button"
      className={cn(
        '-mx-1.5 flex min-w-0 items-center gap-1 rounded-xs px-1.5 py-0.5 font-medium',
        'hover:bg-accent hover:text-foreground data-popup-open:bg-accent data-popup-open:text-foreground',
        isSorted && 'text-foreground',
      )}
    >
      {content}
    </button>
  )
  // Each sort item sets a fixed direction instead of toggling the current one. The separator
  // appears only if there are items on both sides of it.
  return (
    <DeferredPopup ariaHasPopup="menu" triggerRender={button}>
      {(open, setOpen) => (
        <DropdownMenu open={open} onOpenChange={setOpen}>
          <DropdownMenuTrigger render={button} />
          <DropdownMenuContent>
            {sortField && (
              <>
                <DropdownMenuItem onClick={() => onSort(sortField, 'asc')}>
                  <ArrowUp />
                  {texts.ascending}
                </DropdownMenuItem>
                <DropdownMenuItem onClick={() => onSort(sortField, 'desc')}>
                  <ArrowDown />
                  {texts.descending}
                </DropdownMenuItem>
              </>
            )}
            {sortField && onHide && <DropdownMenuSeparator />}
            {onHide && (
              <DropdownMenuItem onClick={onHide}>
                <EyeOff />
                {texts.hide}
              </DropdownMenuItem>
            )}
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </DeferredPopup>
  )
}
