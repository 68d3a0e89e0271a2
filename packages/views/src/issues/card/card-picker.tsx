import type { ReactElement } from 'react'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { CardControl } from './card-control.tsx'

type Place = Pick<PickerProps<never>, 'open' | 'onOpenChange' | 'triggerRender' | 'tooltip'>

interface CardPickerProps {
  /** The button that shows the value and opens the picker. */
  trigger: ReactElement
  tooltip?: string
  className?: string
  /** Renders the picker. Only called once the user has first opened it. */
  children: (place: Place) => ReactElement
}

/** A value on a card that can be changed with a picker. */
export const CardPicker = ({ trigger, tooltip, className = 'flex', children }: CardPickerProps) => (
  <CardControl className={className}>
    <DeferredPopup triggerRender={trigger} tooltip={tooltip}>
      {(open, onOpenChange) => children({ open, onOpenChange, triggerRender: trigger, tooltip })}
    </DeferredPopup>
  </CardControl>
)
