import { useState, type ComponentType, type ReactNode } from 'react'
import { DeferredPopup } from '../popups/deferred-popup.tsx'
import { hasTriggerContent, type PickerProps } from './picker-props.ts'
import { PICKER_TRIGGER_CLASS } from './property-picker.tsx'

interface DeferredProps extends Omit<PickerProps<never>, 'onUpdate'> {
  defaultOpen?: boolean
  disabled?: boolean
}

/**
 * Puts a plain button in the place of a picker until somebody uses it. `contentOf` says what the button shows without the caller's
 * `trigger`; where only the picker itself can say that, or the caller steers it, the picker is there from the beginning.
 */
export function deferPicker<Props extends DeferredProps>(
  Picker: ComponentType<Props>,
  contentOf?: (props: Props) => ReactNode,
) {
  return function DeferredPicker(props: Props) {
    const { triggerRender, tooltip, open, onOpenChange, defaultOpen = false, disabled = false } = props
    // What has begun open stays the real thing.
    const [startedOpen] = useState(defaultOpen)
    const trigger = props.trigger ?? contentOf?.(props)
    const isSteered = open !== undefined || onOpenChange !== undefined || defaultOpen || startedOpen || disabled
    if (isSteered || !hasTriggerContent({ trigger, triggerRender })) return <Picker {...props} />
    return (
      <DeferredPopup {...{ trigger, triggerRender, tooltip }} triggerClassName={PICKER_TRIGGER_CLASS}>
        {(isOpen, setOpen) => <Picker {...props} open={isOpen} onOpenChange={setOpen} />}
      </DeferredPopup>
    )
  }
}
