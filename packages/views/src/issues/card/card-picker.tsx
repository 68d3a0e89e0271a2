import type { ReactElement } from 'react'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { CardControl } from './card-control.tsx'

type Place = Pick<PickerProps<never>, 'open' | 'onOpenChange' | 'triggerRender' | 'tooltip'>

interface CardPickerProps {
  /** What is seen of it: a button that holds the value. */
  trigger: ReactElement
  tooltip?: string
  className?: string
  /** The picker itself, from the moment when somebody first uses it. */
  children: (place: Place) => ReactElement
}

/** A value on a card that can be changed there. */
export const CardPicker = ({ trigger, tooltip, className = 'flex', children }: CardPickerProps) => (
  <CardControl className={className}>
    <DeferredPopup triggerRender={trigger} tooltip={tooltip}>
      {(open, onOpenChange) => children({ open, onOpenChange, triggerRender: trigger, tooltip })}
    </DeferredPopup>
  </CardControl>
)
