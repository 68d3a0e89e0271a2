import { useState, type ReactElement, type ReactNode } from 'react'
import { Tooltip, TooltipContent, TooltipTrigger, type TooltipContentProps } from '../ui/tooltip.tsx'

export interface TruncatedTooltipProps {
  /** The whole text. Nothing: no tooltip. */
  content: ReactNode
  side?: TooltipContentProps['side']
  /** Puts the text in the focus order, so that the keyboard reaches the rest of it. */
  focusable?: boolean
  children: ReactElement
}

const isCut = (element: Element | undefined): boolean => {
  if (!element) return false
  const cut = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }: Element) =>
    scrollWidth > clientWidth || scrollHeight > clientHeight + 1
  return cut(element) || Array.from(element.querySelectorAll('.truncate')).some(cut)
}

/** Shows a text in full, but only while it is cut off. */
export function TruncatedTooltip({ content, side, focusable, children }: TruncatedTooltipProps) {
  const [open, setOpen] = useState(false)
  if (content === null || content === undefined) return children
  return (
    <Tooltip open={open} onOpenChange={(next, { trigger }) => setOpen(next && isCut(trigger))}>
      <TooltipTrigger render={children} {...(focusable && { tabIndex: 0 })} />
      <TooltipContent side={side}>{content}</TooltipContent>
    </Tooltip>
  )
}
