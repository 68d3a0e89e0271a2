/*
 * Assembles a context menu from the dropdown menu's parts, so both share their styling. The root,
 * the trigger and the submenu root come from Base UI's context menu, while the popups and rows
 * wrap dropdown components and give them their own `data-slot`.
 */
import { ContextMenu as Base } from '@base-ui/react/context-menu'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import {
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuSubTrigger,
  type DropdownMenuContentProps,
  type MenuPrimitives,
} from './dropdown-menu.tsx'

export const ContextMenu = Base.Root

/**
 * Base UI also accepts a function as `className`, which `cn` can't merge. It is passed on as it
 * is, so `select-none` is then not added.
 */
export function ContextMenuTrigger({ className, ...props }: Base.Trigger.Props) {
  return (
    <Base.Trigger
      data-slot="context-menu-trigger"
      className={typeof className === 'function' ? className : cn('select-none', className)}
      {...props}
    />
  )
}

/**
 * `props` comes last, so callers can override the placement and the slot name.
 */
export const ContextMenuContent = ({ className, ...props }: DropdownMenuContentProps) => (
  <DropdownMenuContent
    data-slot="context-menu-content"
    side="right"
    sideOffset={0}
    alignOffset={4}
    className={cn('min-w-36', className)}
    {...props}
  />
)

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

/**
 * Its `data-slot` arrives in the props of `ContextMenuContent` and replaces the one set there. The
 * placement to the right is kept.
 */
export const ContextMenuSubContent = (props: DropdownMenuContentProps) => (
  <ContextMenuContent data-slot="context-menu-sub-content" {...props} />
)

/**
 * Lets code written against `MenuPrimitives` render its entries in a context menu. The type makes
 * the compiler report a missing part.
 */
export const contextPrimitives: MenuPrimitives = {
  Item: ContextMenuItem,
  Separator: ContextMenuSeparator,
  Sub: ContextMenuSub,
  SubTrigger: ContextMenuSubTrigger,
  SubContent: ContextMenuSubContent,
}
