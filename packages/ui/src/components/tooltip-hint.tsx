import type { ReactElement, ReactNode } from 'react'
import { Tooltip, TooltipContent, TooltipTrigger, type TooltipContentProps } from './tooltip.tsx'

export interface TooltipHintProps {
  /** Nothing, false or the empty text: no tooltip. */
  label?: ReactNode
  /** Keys, shown after the label. */
  shortcut?: ReactNode
  side?: TooltipContentProps['side']
  sideOffset?: TooltipContentProps['sideOffset']
  /** One element with an accessible name of its own. */
  children: ReactElement
}

export function TooltipHint({ label, shortcut, side = 'top', sideOffset, children }: TooltipHintProps) {
  if (!label) return children
  return (
    <Tooltip>
      <TooltipTrigger render={children} />
      <TooltipContent side={side} sideOffset={sideOffset}>
        {label}
        {shortcut}
      </TooltipContent>
    </Tooltip>
  )
}
