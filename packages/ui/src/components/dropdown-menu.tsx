import { Menu as Base } from '@base-ui/react/menu'
import { cn } from '@quorvel/core/lib/cn.ts'
import { Check, ChevronRight } from 'lucide-react'
import { createContext, use, useState, type ComponentProps, type ReactNode, type SyntheticEvent } from 'react'
import {
  ContextMenuOwnerProvider,
  type OpenChangeDetails,
  useContextMenuOwner,
  useContextMenuOwnerRef,
} from '../hooks/use-context-menu-owner.tsx'
import { usePopupFocus } from '../hooks/use-popup-focus.tsx'
import { isPointerAtRest } from '../lib/last-input.ts'
import { menuSearchHandlers } from '../lib/menu-search-keys.ts'
import { menuCaption, menuDanger, menuIndicator, menuPopup, menuRow, menuSeparator } from '../lib/menu-styles.ts'
import { focusNamedItem } from '../lib/named-item.ts'
import type { PlainClass } from '../lib/plain-class.ts'
import { popupMotion, popupSurface } from '../lib/popup.ts'
import { keepSubmenu } from '../lib/submenu-path.ts'

export interface DropdownMenuProps extends Omit<Base.Root.Props, 'children'> {
  children?: ReactNode
}

export function DropdownMenu({ onOpenChange, children, ...props }: DropdownMenuProps) {
  const owner = useContextMenuOwner(onOpenChange)
  return (
    <Base.Root onOpenChange={owner.onOpenChange} {...props}>
      <ContextMenuOwnerProvider register={owner.register}>{children}</ContextMenuOwnerProvider>
    </Base.Root>
  )
}

export function DropdownMenuTrigger(props: Base.Trigger.Props) {
  return <Base.Trigger data-slot="dropdown-menu-trigger" data-trigger="dropdown-menu" {...props} />
}

type Placement = Pick<Base.Positioner.Props, 'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor'>

export interface DropdownMenuContentProps extends PlainClass<Base.Popup.Props>, Placement {}

export function DropdownMenuContent({
  side = 'bottom',
  sideOffset = 4,
  align = 'start',
  alignOffset = 0,
  anchor,
  finalFocus,
  className,
  onClick,
  onFocus,
  onKeyDownCapture,
  ...props
}: DropdownMenuContentProps) {
  const claim = useContextMenuOwnerRef()
  const focus = usePopupFocus(finalFocus)
  return (
    <Base.Portal>
      <Base.Positioner ref={claim} {...{ side, sideOffset, align, alignOffset, anchor }} className="z-50 outline-none">
        <Base.Popup
          data-slot="dropdown-menu-content"
          className={cn(popupSurface, menuPopup, popupMotion, 'min-w-48', className)}
          onClick={(event) => {
            // The menu is in a portal, but React events still bubble to the row that contains it, whose click handler
            // must not run.
            event.stopPropagation()
            menuSearchHandlers.onClick(event)
            onClick?.(event)
          }}
          onFocus={(event) => {
            menuSearchHandlers.onFocus(event)
            onFocus?.(event)
          }}
          onKeyDownCapture={(event) => {
            menuSearchHandlers.onKeyDownCapture(event)
            onKeyDownCapture?.(event)
          }}
          onKeyDown={focusNamedItem}
          {...focus}
          {...props}
        />
      </Base.Positioner>
    </Base.Portal>
  )
}

const InGroup = createContext(false)

export function DropdownMenuGroup({ children, ...props }: Base.Group.Props) {
  return (
    <Base.Group data-slot="dropdown-menu-group" {...props}>
      <InGroup value>{children}</InGroup>
    </Base.Group>
  )
}

interface Inset {
  /** Indents the text, so that it is aligned with items that have an icon. */
  inset?: boolean
}
const indented = 'data-inset:pl-8'

/** A caption in a menu. Inside a group, it is also the group's accessible name. */
export function DropdownMenuLabel({ inset, className, ...props }: ComponentProps<'div'> & Inset) {
  const Part = use(InGroup) ? Base.GroupLabel : 'div'
  return (
    <Part
      data-slot="dropdown-menu-label"
      data-inset={inset || undefined}
      className={cn(menuCaption, indented, className)}
      {...props}
    />
  )
}

export interface DropdownMenuItemProps extends PlainClass<Base.Item.Props>, Inset {
  variant?: 'default' | 'destructive'
  /** Marks the item as the current value, also for screen readers. */
  current?: boolean
}

export function DropdownMenuItem({
  variant = 'default',
  current = false,
  inset,
  className,
  children,
  ...props
}: DropdownMenuItemProps) {
  return (
    <Base.Item
      data-slot="dropdown-menu-item"
      data-variant={variant}
      data-inset={inset || undefined}
      aria-current={current || undefined}
      className={cn(menuRow, menuDanger, indented, className)}
      {...props}
    >
      {children}
      {current && <Check className="ml-auto" />}
    </Base.Item>
  )
}

export interface DropdownMenuSubProps extends Omit<Base.SubmenuRoot.Props, 'children' | 'onOpenChange'> {
  /** Whether the content focuses a search field of its own. By default, a submenu opened by key focuses its first item. */
  hasSearch?: boolean
  onOpenChange?: (open: boolean) => void
  children?: ReactNode
}

const OpenSearchContext = createContext<(() => void) | undefined>(undefined)
const openingKeys = ['ArrowRight', 'Enter', ' ']

export function DropdownMenuSub({ hasSearch = false, onOpenChange, children, ...props }: DropdownMenuSubProps) {
  const [isOpen, setOpen] = useState(false)
  const change = (open: boolean, details?: OpenChangeDetails) => {
    // A search can put another item under the pointer, which must neither open its submenu nor get the focus.
    if (open && details?.reason === 'trigger-hover' && isPointerAtRest()) return details.cancel()
    setOpen(open)
    onOpenChange?.(open)
  }
  const owner = useContextMenuOwner(change)
  return (
    <Base.SubmenuRoot open={hasSearch ? isOpen : undefined} onOpenChange={owner.onOpenChange} {...props}>
      <ContextMenuOwnerProvider register={owner.register}>
        <OpenSearchContext value={hasSearch && !isOpen ? () => change(true) : undefined}>{children}</OpenSearchContext>
      </ContextMenuOwnerProvider>
    </Base.SubmenuRoot>
  )
}

export function DropdownMenuSubTrigger({
  inset,
  className,
  children,
  onKeyDown,
  ...props
}: PlainClass<Base.SubmenuTrigger.Props> & Inset) {
  const openSearch = use(OpenSearchContext)
  const openByKey = (event: SyntheticEvent & { preventBaseUIHandler: () => void }) => {
    if (!openSearch) return
    // Base UI would focus the first item, which takes the focus from the search field.
    event.preventBaseUIHandler()
    event.preventDefault()
    event.stopPropagation()
    openSearch()
  }
  return (
    <Base.SubmenuTrigger
      onKeyDown={(event) => {
        onKeyDown?.(event)
        if (openingKeys.includes(event.key)) openByKey(event)
      }}
      // A click without a pointer (`detail` is 0): pressing Enter in the menu's search field clicks the first result.
      onClick={(event) => event.detail === 0 && openByKey(event)}
      onMouseEnter={(event) => {
        event.currentTarget.addEventListener('mouseleave', keepSubmenu, true)
        if (isPointerAtRest()) event.preventBaseUIHandler()
      }}
      data-slot="dropdown-menu-sub-trigger"
      data-inset={inset || undefined}
      className={cn(
        menuRow,
        indented,
        'data-popup-open:bg-(--menu-item-hover-background,var(--accent))',
        'data-popup-open:text-(--menu-item-hover-color,var(--accent-foreground))',
        className,
      )}
      {...props}
    >
      {children}
      <ChevronRight size={14} className="ml-auto" />
    </Base.SubmenuTrigger>
  )
}

export function DropdownMenuSubContent({
  side = 'right',
  sideOffset = 0,
  align = 'start',
  alignOffset = -3,
  className,
  ...props
}: DropdownMenuContentProps) {
  return (
    <DropdownMenuContent
      data-slot="dropdown-menu-sub-content"
      {...{ side, sideOffset, align, alignOffset }}
      className={cn('min-w-24', className)}
      {...props}
    />
  )
}

export function DropdownMenuCheckboxItem({
  inset,
  className,
  children,
  ...props
}: PlainClass<Base.CheckboxItem.Props> & Inset) {
  return (
    <Base.CheckboxItem
      data-slot="dropdown-menu-checkbox-item"
      data-inset={inset || undefined}
      className={cn(menuRow, indented, 'pr-8', className)}
      {...props}
    >
      {children}
      <span data-slot="dropdown-menu-checkbox-item-indicator" className={menuIndicator}>
        <Base.CheckboxItemIndicator render={<Check />} />
      </span>
    </Base.CheckboxItem>
  )
}

export function DropdownMenuRadioGroup({ children, ...props }: Base.RadioGroup.Props) {
  return (
    <Base.RadioGroup data-slot="dropdown-menu-radio-group" {...props}>
      <InGroup value>{children}</InGroup>
    </Base.RadioGroup>
  )
}

export function DropdownMenuRadioItem({
  inset,
  closeOnClick = true,
  className,
  children,
  ...props
}: PlainClass<Base.RadioItem.Props> & Inset) {
  return (
    <Base.RadioItem
      data-slot="dropdown-menu-radio-item"
      data-inset={inset || undefined}
      closeOnClick={closeOnClick}
      className={cn(menuRow, indented, 'pr-8', className)}
      {...props}
    >
      {children}
      <span data-slot="dropdown-menu-radio-item-indicator" className={menuIndicator}>
        <Base.RadioItemIndicator render={<Check />} />
      </span>
    </Base.RadioItem>
  )
}

export interface DropdownMenuRadioOptionsProps<Value extends string> {
  value: Value | ''
  options: readonly { value: Value; label: ReactNode }[]
  onChange: (value: Value) => void
}

/** A radio group whose items only differ in value and label. */
export const DropdownMenuRadioOptions = <Value extends string>({
  value,
  options,
  onChange,
}: DropdownMenuRadioOptionsProps<Value>) => (
  <DropdownMenuRadioGroup value={value} onValueChange={onChange}>
    {options.map((option) => (
      <DropdownMenuRadioItem key={option.value} value={option.value}>
        {option.label}
      </DropdownMenuRadioItem>
    ))}
  </DropdownMenuRadioGroup>
)

export function DropdownMenuSeparator({ className, ...props }: PlainClass<Base.Separator.Props>) {
  return <Base.Separator data-slot="dropdown-menu-separator" className={cn(menuSeparator, className)} {...props} />
}

export function DropdownMenuShortcut({ className, ...props }: ComponentProps<'span'>) {
  return (
    <span
      data-slot="dropdown-menu-shortcut"
      className={cn(
        'ml-auto pl-4 text-micro tracking-widest text-muted-foreground',
        'in-data-highlighted:text-(--menu-item-hover-color,var(--accent-foreground))',
        className,
      )}
      {...props}
    />
  )
}

/**
 * The components for menu items. By using these, the same items can also be rendered in a context menu
 * (`contextPrimitives`).
 */
export const dropdownPrimitives = {
  Item: DropdownMenuItem,
  Separator: DropdownMenuSeparator,
  Sub: DropdownMenuSub,
  SubTrigger: DropdownMenuSubTrigger,
  SubContent: DropdownMenuSubContent,
}
export type MenuPrimitives = typeof dropdownPrimitives
