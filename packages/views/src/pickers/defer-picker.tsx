import { useState, type ComponentType, type ReactNode } from 'react'
import { DeferredPopup } from '../popups/deferred-popup.tsx'
import { hasTriggerContent, type PickerProps } from './picker-props.ts'
import { PICKER_TRIGGER_CLASS } from './property-picker.tsx'

interface DeferredProps extends Omit<PickerProps<never>, 'onUpdate'> {
  defaultOpen?: boolean
}

/**
 * Renders a plain button in place of a picker until somebody uses it. `contentOf` returns the button's content if the caller gives no
 * `trigger`. A controlled picker, or one that must render its own content, mounts immediately.
 */
export function deferPicker<Props extends DeferredProps>(
  Picker: ComponentType<Props>,
  contentOf?: (props: Props) => ReactNode,
) {
  return function DeferredPicker(props: Props) {
    const { triggerRender, tooltip, open, onOpenChange, defaultOpen = false } = props
    // A picker that was open at first stays mounted.
    const [startedOpen] = useState(defaultOpen)
    const trigger = props.trigger ?? contentOf?.(props)
    const isSteered = open !== undefined || onOpenChange !== undefined || defaultOpen || startedOpen
    if (isSteered || !hasTriggerContent({ trigger, triggerRender })) return <Picker {...props} />
    return (
      <DeferredPopup {...{ trigger, triggerRender, tooltip }} triggerClassName={PICKER_TRIGGER_CLASS}>
        {(isOpen, setOpen) => <Picker {...props} open={isOpen} onOpenChange={setOpen} />}
      </DeferredPopup>
    )
  }
}
