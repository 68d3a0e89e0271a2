import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/common/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/ui/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
  type DropdownMenuContentProps,
} from '@quorvel/ui/components/ui/dropdown-menu.tsx'
import { Ellipsis } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { CLOSED_ROW_MENU, nextRowMenuState, usePointAnchor } from '../../common/point-menu.ts'
import { revealInRow } from './reveal-in-row.ts'
import { useCollectionRowMenuState } from './row-context.ts'

export interface CollectionRowMenuProps {
  /** Names the button. */
  label?: string
  /** The menu's entries. */
  children: ReactNode
  contentClassName?: string
  triggerClassName?: string
  /** Only a right-click opens it. */
  triggerHidden?: boolean
  finalFocus?: DropdownMenuContentProps['finalFocus']
}

/** The actions of one row: from the button at its end, and at the pointer on a right-click. */
export function CollectionRowMenu({
  label,
  children,
  contentClassName,
  triggerClassName,
  triggerHidden = false,
  finalFocus,
}: CollectionRowMenuProps) {
  const { t } = useT('layout')
  const own = useState(CLOSED_ROW_MENU)
  const row = useCollectionRowMenuState()
  const [menu, setMenu] = row ? [row.menu, row.setMenu] : own
  const anchor = usePointAnchor(menu.point)
  const pointTriggerId = useId()
  const name = label ?? t(($) => $.collection.row_actions)
  return (
    <DropdownMenu
      open={menu.open}
      triggerId={menu.point ? pointTriggerId : undefined}
      onOpenChange={(open, { reason }) => setMenu((current) => nextRowMenuState(current, open, reason) ?? current)}
    >
      {/* The open menu belongs to it, so that the visible button does not look pressed. */}
      {menu.point && (
        <DropdownMenuTrigger id={pointTriggerId} nativeButton={false} tabIndex={-1} render={<span hidden />} />
      )}
      {!triggerHidden && (
        <DeferredTooltip
          content={name}
          trigger={
            <DropdownMenuTrigger
              data-collection-row-menu
              aria-label={name}
              render={<Button variant="ghost" size="icon-xs" />}
              className={cn(revealInRow, triggerClassName)}
            >
              <Ellipsis />
            </DropdownMenuTrigger>
          }
        />
      )}
      <DropdownMenuContent
        anchor={anchor}
        align={menu.point ? 'start' : 'end'}
        sideOffset={menu.point ? 0 : undefined}
        finalFocus={finalFocus}
        className={cn('w-48', contentClassName)}
      >
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
