/*
 * A menu in the heading of a status column with one item, which hides the column through the view
 * store. ColumnHead mounts it after the first paint, and just for status groups.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Ellipsis, EyeOff } from 'lucide-react'
import { DeferredPopup } from '../../../popups/deferred-popup.tsx'
import { useViewBaseline, useViewStore } from '../../surface/context/view-store.tsx'

/** Hides a status's column. Does nothing for columns that the open built-in view requires. */
export function HideStatusMenu({ status, label }: { status: string; label: string }) {
  const { t } = useT('issues')
  const hideStatus = useViewStore((state) => state.hideStatus)
  // The statuses of the view's baseline can't be hidden: the item is disabled and its title says
  // why. Without a baseline the result is false, so the column can be hidden.
  const isFixed = useViewBaseline()?.status.has(status) ?? false
  // Serves as the trigger before and after the menu is mounted, so the button doesn't change its
  // look.
  const button = (
    <Button variant="ghost" size="icon-xs" aria-label={label}>
      <Ellipsis />
    </Button>
  )
  return (
    <DeferredPopup ariaHasPopup="menu" triggerRender={button} tooltip={label}>
      {(open, setOpen) => (
        <DropdownMenu open={open} onOpenChange={setOpen}>
          <DropdownMenuTrigger render={button} />
          <DropdownMenuContent align="end">
            <DropdownMenuItem
              disabled={isFixed}
              title={isFixed ? t(($) => $.filters.in_view) : undefined}
              onClick={() => hideStatus(status)}
            >
              <EyeOff />
              {t(($) => $.board.hide_column)}
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </DeferredPopup>
  )
}
