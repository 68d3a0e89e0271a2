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
  return (
    // Without a label, the tooltip is disabled instead of left out. Otherwise the button would remount when the label comes
    // or goes, and a click during that time would be lost.
    <Tooltip disabled={!label}>
      <TooltipTrigger render={children} data-trigger={label ? 'tooltip' : undefined} />
      {label && (
        <TooltipContent side={side} sideOffset={sideOffset}>
          {label}
          {shortcut}
        </TooltipContent>
      )}
    </Tooltip>
  )
}
