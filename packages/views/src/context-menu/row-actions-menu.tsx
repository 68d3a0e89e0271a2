import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
  dropdownPrimitives,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Ellipsis } from 'lucide-react'
import type { ReactNode } from 'react'
import { nextRowMenuState, type RowMenuState, usePointAnchor } from '../popups/point-menu.ts'
import type { MenuAction } from './context-menu-scopes.ts'
import { MenuActionGroups } from './menu-action-groups.tsx'

export const RowActionGroups = ({ groups }: { groups: MenuAction[][] }) => (
  <MenuActionGroups groups={groups} primitives={dropdownPrimitives} />
)

const hasActions = (groups: MenuAction[][]) => groups.some((group) => group.length > 0)

interface RowActionsMenuProps {
  /** The accessible name of the button. */
  label: string
  groups: MenuAction[][]
}

/**
 * A menu with the actions of a row, for devices that can't hover. On other devices, the row's own buttons are visible
 * on hover. This doesn't depend on the width, because a phone in landscape mode is wide but still can't hover.
 */
export function RowActionsMenu({ label, groups }: RowActionsMenuProps) {
  if (!hasActions(groups)) return null
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={label}
        className="relative z-1 flex size-8 flex-none items-center justify-center rounded-button-sm text-muted-foreground data-popup-open:bg-accent [@media(hover:hover)]:hidden"
        // Stops the events, because a click on the button must neither select nor open the row.
        onPointerDown={(event) => event.stopPropagation()}
        onClick={(event) => event.stopPropagation()}
      >
        <Ellipsis size={16} aria-hidden />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-auto">
        <RowActionGroups groups={groups} />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface RowActionsPointMenuProps {
  menu: RowMenuState
  onOpenChange: (open: boolean) => void
  groups: MenuAction[][]
  /** Additional items after the groups. */
  trailing?: ReactNode
}

/** The context menu with the actions of a row. A list only needs one for all its rows. */
export function RowActionsPointMenu({ menu, onOpenChange, groups, trailing }: RowActionsPointMenuProps) {
  const anchor = usePointAnchor(menu.point)
  return (
    <DropdownMenu
      open={menu.open && hasActions(groups)}
      onOpenChange={(open, details) => {
        if (nextRowMenuState(menu, open, details.reason)) onOpenChange(open)
        else details.cancel()
      }}
    >
      <DropdownMenuContent anchor={anchor} align="start" sideOffset={0} className="w-auto">
        <RowActionGroups groups={groups} />
        {trailing}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
