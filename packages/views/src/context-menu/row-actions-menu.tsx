import {
  DropdownMenu,
  DropdownMenuContent,
  type DropdownMenuContentProps,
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
  /** Names the button. */
  label: string
  groups: MenuAction[][]
}

/**
 * The actions of a row whose own buttons only show under the pointer, for screens without one. It goes by the pointer and not by the width:
 * a phone held sideways is wide and still can't hover.
 */
export function RowActionsMenu({ label, groups }: RowActionsMenuProps) {
  if (!hasActions(groups)) return null
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={label}
        className="flex size-8 flex-none items-center justify-center rounded-button-sm text-muted-foreground data-popup-open:bg-accent [@media(hover:hover)]:hidden"
        // The row must neither be selected nor opened.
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
  /** Stands after the groups. */
  trailing?: ReactNode
  finalFocus?: DropdownMenuContentProps['finalFocus']
}

/** The same actions at the pointer, on a right-click. A list has one of these for all its rows. */
export function RowActionsPointMenu({ menu, onOpenChange, groups, trailing, finalFocus }: RowActionsPointMenuProps) {
  const anchor = usePointAnchor(menu.point)
  return (
    <DropdownMenu
      open={menu.open && hasActions(groups)}
      onOpenChange={(open, details) => {
        if (nextRowMenuState(menu, open, details.reason)) onOpenChange(open)
        else details.cancel()
      }}
    >
      <DropdownMenuContent anchor={anchor} align="start" sideOffset={0} className="w-auto" finalFocus={finalFocus}>
        <RowActionGroups groups={groups} />
        {trailing}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
