import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Popover, PopoverContent, PopoverTrigger, type PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { useRef, type ReactElement, type ReactNode } from 'react'
import { PickerPanel, type PickerPanelProps } from './picker-panel.tsx'
import { rowsIn } from './picker-rows.ts'
import { usePickerPopup } from './use-picker-popup.ts'

/** Classes of the button that shows a value, shared with its deferred stand-in. */
export const PICKER_TRIGGER_CLASS = cn(
  '-mx-1.5 inline-flex max-w-full min-w-0 cursor-pointer items-center gap-1.5 overflow-hidden rounded-sm px-1.5 py-1',
  'text-left text-label font-normal -outline-offset-2 hover:bg-accent/60 data-popup-open:bg-accent',
)

export interface PropertyPickerProps extends Omit<PickerPanelProps, 'open' | 'autoFocusSearch'> {
  open: boolean
  onOpenChange: (open: boolean) => void
  trigger?: ReactNode
  /** The caller's own button, with its own styles. */
  triggerRender?: ReactElement
  /** Set to false if `triggerRender` isn't a `<button>`. */
  nativeButton?: boolean
  tooltip?: ReactNode
  /** A width class for the popup. */
  width?: string
  align?: PopoverContentProps['align']
  side?: PopoverContentProps['side']
}

const shrinkingList = { fallbackAxisSide: 'none' } as const

/** A button that shows a value and opens a list to choose another one. */
export function PropertyPicker({
  open,
  onOpenChange,
  trigger,
  triggerRender,
  nativeButton = true,
  tooltip,
  width = 'w-48',
  align = 'end',
  side = 'bottom',
  ...panel
}: PropertyPickerProps) {
  const popup = useRef<HTMLDivElement>(null)
  const { trigger: triggerRef, anchor } = usePickerPopup(open)
  const button = (
    <PopoverTrigger
      ref={triggerRef}
      nativeButton={nativeButton}
      render={triggerRender}
      className={triggerRender ? undefined : PICKER_TRIGGER_CLASS}
    >
      {trigger}
    </PopoverTrigger>
  )
  /** Without a search field, the arrow keys start from the current value. */
  const firstFocus = () => {
    if (panel.searchable) return popup.current?.querySelector<HTMLElement>('[role=combobox]') ?? true
    const rows = rowsIn(popup.current)
    return rows.find((row) => row.ariaSelected === 'true') ?? rows[0] ?? true
  }
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      {tooltip ? <DeferredTooltip trigger={button} content={tooltip} openOnFocus /> : button}
      <PopoverContent
        ref={popup}
        anchor={anchor}
        align={align}
        side={side}
        // In a low window the list becomes shorter. By default it would open beside the button and cover its label.
        collisionAvoidance={shrinkingList}
        initialFocus={firstFocus}
        className={cn('gap-0 overflow-hidden p-0', width)}
        // Keeps the click from a surrounding element, such as a card that opens its issue.
        onClick={(event) => event.stopPropagation()}
      >
        <PickerPanel open={open} {...panel} />
      </PopoverContent>
    </Popover>
  )
}
