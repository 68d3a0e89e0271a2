import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Popover, PopoverContent, PopoverTrigger, type PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { useId, useRef, type ReactElement, type ReactNode } from 'react'
import { PickerPanel, type PickerPanelProps } from './picker-panel.tsx'
import { rowsIn } from './picker-rows.ts'

/** Of the button that shows a value, also where it only stands in for the real one. */
export const PICKER_TRIGGER_CLASS = cn(
  '-mx-1.5 inline-flex max-w-full min-w-0 cursor-pointer items-center gap-1.5 overflow-hidden rounded-sm px-1.5 py-1',
  'text-left text-label font-normal hover:bg-accent/60 data-popup-open:bg-accent',
)

export interface PropertyPickerProps extends Omit<PickerPanelProps, 'open' | 'autoFocusSearch'> {
  open: boolean
  onOpenChange: (open: boolean) => void
  trigger?: ReactNode
  /** The caller's own button, which brings its own look. */
  triggerRender?: ReactElement
  /** False when `triggerRender` is no `<button>`. */
  nativeButton?: boolean
  tooltip?: ReactNode
  /** A width's class. */
  width?: string
  align?: PopoverContentProps['align']
  side?: PopoverContentProps['side']
}

/** A button that shows a value, and the list from which another one is chosen. */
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
  const triggerId = useId()
  const popup = useRef<HTMLDivElement>(null)
  const button = (
    <PopoverTrigger
      id={triggerId}
      nativeButton={nativeButton}
      render={triggerRender}
      className={triggerRender ? undefined : PICKER_TRIGGER_CLASS}
    >
      {trigger}
    </PopoverTrigger>
  )
  /** By the arrow keys one goes on from the value that is there. */
  const firstFocus = () => {
    if (panel.searchable) return true
    const rows = rowsIn(popup.current)
    return rows.find((row) => row.ariaSelected === 'true') ?? rows[0] ?? true
  }
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      {tooltip ? <DeferredTooltip trigger={button} content={tooltip} openOnFocus /> : button}
      <PopoverContent
        ref={popup}
        aria-labelledby={triggerId}
        align={align}
        side={side}
        initialFocus={firstFocus}
        className={cn('gap-0 overflow-hidden p-0', width)}
        // What the button stands in, such as a card that opens its issue, has no part in this click.
        onClick={(event) => event.stopPropagation()}
      >
        <PickerPanel open={open} {...panel} />
      </PopoverContent>
    </Popover>
  )
}
