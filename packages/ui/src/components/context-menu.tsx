import { ContextMenu as Base } from '@base-ui/react/context-menu'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { usePopupFocus } from '../hooks/use-popup-focus.tsx'
import { menuSearchHandlers } from '../lib/menu-search-keys.ts'
import { menuPopup } from '../lib/menu-styles.ts'
import { popupMotion, popupSurface } from '../lib/popup.ts'
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuSubTrigger,
  type DropdownMenuContentProps,
  type MenuPrimitives,
} from './dropdown-menu.tsx'

export const ContextMenu = Base.Root

export function ContextMenuTrigger({ className, ...props }: Base.Trigger.Props) {
  return (
    <Base.Trigger
      data-slot="context-menu-trigger"
      className={typeof className === 'function' ? className : cn('select-none', className)}
      {...props}
    />
  )
}

export function ContextMenuContent({
  side = 'right',
  sideOffset = 0,
  align = 'start',
  alignOffset = 4,
  anchor,
  finalFocus,
  className,
  ...props
}: DropdownMenuContentProps) {
  const focus = usePopupFocus(finalFocus)
  return (
    <Base.Portal>
      <Base.Positioner {...{ side, sideOffset, align, alignOffset, anchor }} className="z-50 outline-none">
        <Base.Popup
          data-slot="context-menu-content"
          className={cn(popupSurface, menuPopup, popupMotion, 'min-w-36', className)}
          {...menuSearchHandlers}
          {...focus}
          {...props}
        />
      </Base.Positioner>
    </Base.Portal>
  )
}

export const ContextMenuItem = (props: ComponentProps<typeof DropdownMenuItem>) => (
  <DropdownMenuItem data-slot="context-menu-item" {...props} />
)

export const ContextMenuSeparator = (props: ComponentProps<typeof DropdownMenuSeparator>) => (
  <DropdownMenuSeparator data-slot="context-menu-separator" {...props} />
)

export const ContextMenuShortcut = (props: ComponentProps<'span'>) => (
  <DropdownMenuShortcut data-slot="context-menu-shortcut" {...props} />
)

export const ContextMenuSub = Base.SubmenuRoot

export const ContextMenuSubTrigger = (props: ComponentProps<typeof DropdownMenuSubTrigger>) => (
  <DropdownMenuSubTrigger data-slot="context-menu-sub-trigger" {...props} />
)

export const ContextMenuSubContent = (props: DropdownMenuContentProps) => (
  <ContextMenuContent data-slot="context-menu-sub-content" {...props} />
)

export const contextPrimitives: MenuPrimitives = {
  Item: ContextMenuItem,
  Separator: ContextMenuSeparator,
  Sub: ContextMenuSub,
  SubTrigger: ContextMenuSubTrigger,
  SubContent: ContextMenuSubContent,
}
