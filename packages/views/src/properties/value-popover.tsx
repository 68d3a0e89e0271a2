/*
 * Wraps a value's button and its editing form in a popover whose open state belongs to the caller.
 * The form comes in as `children`, and the caller learns through `onLeave` when to act on what was
 * entered.
 */
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import type { ReactNode, RefObject } from 'react'
import { PICKER_TRIGGER_CLASS } from '../pickers/property-picker.tsx'
import { usePickerPopup } from '../pickers/use-picker-popup.ts'
import type { PropertyInputProps } from './custom-property-value-input.tsx'

type ValuePopoverProps = Pick<PropertyInputProps, 'open' | 'onOpenChange' | 'trigger' | 'triggerRender'> & {
  /** The field to focus on opening. By default the first control. */
  initialFocus?: RefObject<HTMLElement | null>
  onLeave: () => void
  children: ReactNode
}

/** Button with the value that opens a small form for editing it. */
export function ValuePopover({
  open,
  onOpenChange,
  trigger,
  triggerRender,
  initialFocus,
  onLeave,
  children,
}: ValuePopoverProps) {
  // The hook supplies both the ref for the button and the anchor that the content is positioned
  // against.
  const { trigger: triggerRef, anchor } = usePickerPopup(open)
  // Clicks in the content are stopped because React events bubble through the component tree, even
  // out of a portal. Otherwise a clickable parent of the button would react to clicks in the form.
  return (
    <Popover open={open} onOpenChange={onOpenChange} onLeave={onLeave}>
      <PopoverTrigger
        ref={triggerRef}
        render={triggerRender}
        className={triggerRender ? undefined : PICKER_TRIGGER_CLASS}
      >
        {trigger}
      </PopoverTrigger>
      <PopoverContent
        anchor={anchor}
        initialFocus={initialFocus}
        align="start"
        className="w-72 gap-1.5 p-2"
        onClick={(event) => event.stopPropagation()}
      >
        {children}
      </PopoverContent>
    </Popover>
  )
}
