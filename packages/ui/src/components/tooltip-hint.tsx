import type { ReactElement, ReactNode } from 'react'
import { Tooltip, TooltipContent, TooltipTrigger, type TooltipContentProps } from './tooltip.tsx'

export interface TooltipHintProps {
  /** The tooltip's text. If it is empty, null or false, no tooltip is rendered. */
  label?: ReactNode
  /** The keyboard shortcut shown after the label. */
  shortcut?: ReactNode
  side?: TooltipContentProps['side']
  sideOffset?: TooltipContentProps['sideOffset']
  /** The trigger. It must be a single element with its own accessible name. */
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
