import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useId, type ReactNode } from 'react'
import { PICKER_TRIGGER_CLASS } from '../pickers/property-picker.tsx'
import type { PropertyInputProps } from './custom-property-value-input.tsx'

type ValuePopoverProps = Pick<PropertyInputProps, 'open' | 'onOpenChange' | 'trigger' | 'triggerRender'> & {
  children: ReactNode
}

/** The button that shows a value, and the small form in which one is typed. */
export function ValuePopover({ open, onOpenChange, trigger, triggerRender, children }: ValuePopoverProps) {
  const triggerId = useId()
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      <PopoverTrigger
        id={triggerId}
        render={triggerRender}
        className={triggerRender ? undefined : PICKER_TRIGGER_CLASS}
      >
        {trigger}
      </PopoverTrigger>
      <PopoverContent
        aria-labelledby={triggerId}
        align="start"
        className="w-72 gap-1.5 p-2"
        onClick={(event) => event.stopPropagation()}
      >
        {children}
      </PopoverContent>
    </Popover>
  )
}
