import type { ReactNode } from 'react'
import { PanelDisclosure } from '../../layout/panel-disclosure.tsx'
import { LastWhileOpen } from '../../popups/last-while-open.tsx'

interface CollapsibleSlotProps {
  /** Names the slot in the page. */
  slotKey: string
  visible: boolean
  children: ReactNode
}

/** A place between messages and composer that opens and closes smoothly. Another content replaces the last one without a move. */
export const CollapsibleSlot = ({ slotKey, visible, children }: CollapsibleSlotProps) => (
  <PanelDisclosure open={visible} slot={slotKey} className="flex-none data-[presence=leaving]:pointer-events-none">
    <LastWhileOpen open={visible}>{children}</LastWhileOpen>
  </PanelDisclosure>
)
