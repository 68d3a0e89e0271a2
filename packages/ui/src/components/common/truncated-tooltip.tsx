import { cloneElement, type ReactElement, type ReactNode } from 'react'
import type { TooltipContentProps } from '../ui/tooltip.tsx'
import { DeferredTooltip } from './deferred-tooltip.tsx'

export interface TruncatedTooltipProps {
  /** The whole text. Nothing: no tooltip. */
  content: ReactNode
  side?: TooltipContentProps['side']
  /** Puts the text in the focus order, so that the keyboard reaches the rest of it. */
  focusable?: boolean
  children: ReactElement<{ tabIndex?: number }>
}

const isCut = (element: Element): boolean => {
  const cut = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }: Element) =>
    scrollWidth > clientWidth || scrollHeight > clientHeight + 1
  return cut(element) || Array.from(element.querySelectorAll('.truncate')).some(cut)
}

/** Shows a text in full, but only while it is cut off. Labels and rows carry it by the hundred, so it costs nothing before that. */
export function TruncatedTooltip({ content, side, focusable, children }: TruncatedTooltipProps) {
  if (content === null || content === undefined) return children
  const trigger = focusable ? cloneElement(children, { tabIndex: 0 }) : children
  return <DeferredTooltip trigger={trigger} content={content} side={side} shouldOpen={isCut} openOnFocus />
}
