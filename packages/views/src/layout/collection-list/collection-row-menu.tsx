import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Ellipsis } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { CLOSED_ROW_MENU, nextRowMenuState, usePointAnchor } from '../../popups/point-menu.ts'
import { revealInRow } from './reveal-in-row.ts'
import { useCollectionRowMenuState, type CollectionRow } from './row-context.ts'

export interface CollectionRowMenuProps {
  /** Accessible name of the button. */
  label?: string
  /** The menu items. */
  children: ReactNode
  contentClassName?: string
  triggerClassName?: string
  /** Renders no button: only a right-click opens the menu. */
  triggerHidden?: boolean
}

/** A row's actions, opened by the button at its end or by a right-click. */
export function CollectionRowMenu(props: CollectionRowMenuProps) {
  const row = useCollectionRowMenuState()
  if (!row?.wake || row.menu.open) return <RowMenu {...props} />
  return !props.triggerHidden && <SleepingTrigger label={props.label} row={row} />
}

/** A hidden stand-in for the button, because mounting a menu for each row would dominate the list's render time. */
function SleepingTrigger({ label, row }: { label?: string; row: CollectionRow }) {
  const { t } = useT('layout')
  return (
    <button
      type="button"
      data-collection-row-menu
      aria-haspopup="menu"
      aria-label={label ?? t(($) => $.collection.row_actions)}
      className="size-(--button-height-xs) opacity-0"
      onFocus={({ currentTarget: { parentElement } }) => {
        flushSync(() => row.wake?.())
        parentElement?.querySelector<HTMLElement>('[data-collection-row-menu]')?.focus()
      }}
      // Opens on mouse down, because the next render replaces this button with the menu's own one. The browser would then
      // report no click.
      onMouseDown={(event) => {
        if (event.button !== 0) return
        event.preventDefault()
        // Mounts the menu's own button, which gets the focus back when the menu closes.
        event.currentTarget.focus()
        row.setMenu({ open: true })
      }}
      // Screen readers and scripts click without hovering or focusing first.
      onClick={() => row.setMenu({ open: true })}
    />
  )
}

function RowMenu({
  label,
  children,
  contentClassName,
  triggerClassName,
  triggerHidden = false,
}: CollectionRowMenuProps) {
  const { t } = useT('layout')
  const own = useState(CLOSED_ROW_MENU)
  const row = useCollectionRowMenuState()
  const [menu, setMenu] = row ? [row.menu, row.setMenu] : own
  const anchor = usePointAnchor(menu.point)
  const pointTriggerId = useId()
  const buttonId = useId()
  const name = label ?? t(($) => $.collection.row_actions)
  return (
    <DropdownMenu
      open={menu.open}
      triggerId={menu.point ? pointTriggerId : triggerHidden ? null : buttonId}
      onOpenChange={(open, { reason }) => setMenu((current) => nextRowMenuState(current, open, reason) ?? current)}
    >
      {/* The trigger of the menu that opens at the pointer. Without it, the row's visible button would look pressed. */}
      {menu.point && (
        <DropdownMenuTrigger id={pointTriggerId} nativeButton={false} tabIndex={-1} render={<span hidden />} />
      )}
      {!triggerHidden && (
        <DeferredTooltip
          content={name}
          trigger={
            <DropdownMenuTrigger
              id={buttonId}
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
        className={cn('w-48', contentClassName)}
      >
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
