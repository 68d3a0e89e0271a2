import type { ReactNode } from 'react'
import { PanelDisclosure } from '../../layout/panel-disclosure.tsx'
import { LastWhileOpen } from '../../popups/last-while-open.tsx'

interface CollapsibleSlotProps {
  /** The value of the `data-slot` attribute. */
  slotKey: string
  visible: boolean
  children: ReactNode
}

/**
 * An area between the messages and the composer that is expanded and collapsed with an animation. Changes of its
 * content aren't animated.
 */
export const CollapsibleSlot = ({ slotKey, visible, children }: CollapsibleSlotProps) => (
  <PanelDisclosure open={visible} slot={slotKey} className="flex-none data-[presence=leaving]:pointer-events-none">
    <LastWhileOpen open={visible}>{children}</LastWhileOpen>
  </PanelDisclosure>
)
