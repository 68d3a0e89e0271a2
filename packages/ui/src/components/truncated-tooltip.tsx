import { useRender } from '@base-ui/react/use-render'
import {
  useCallback,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
  type ReactElement,
  type ReactNode,
  type RefObject,
} from 'react'
import { Tooltip, TooltipContent, TooltipTrigger, type TooltipContentProps } from './tooltip.tsx'

/**
 * Whether part of an element's content is hidden. The tolerance is needed because these sizes are rounded to whole
 * pixels.
 */
export function clipsContent(node: Element): boolean {
  const isWider = node.scrollWidth > node.clientWidth
  const isHigher = node.scrollHeight > node.clientHeight + 1
  if (!isWider && !isHigher) return false
  const { overflowX, overflowY } = getComputedStyle(node)
  const cuts = (overflow: string) => overflow === 'hidden' || overflow === 'clip'
  return (isWider && cuts(overflowX)) || (isHigher && cuts(overflowY))
}

/** Whether an element's text is truncated, or a text inside it, as in a button with an icon. */
export const isTruncated = (element: Element | null | undefined): boolean =>
  !!element && (clipsContent(element) || Array.from(element.querySelectorAll('.truncate')).some(clipsContent))

/**
 * Whether an element's text is truncated. It is measured when the content, the element's size or the fonts change, but
 * not during render.
 */
export function useIsTruncated(ref: RefObject<Element | null>, content: unknown): boolean {
  const [truncated, setTruncated] = useState(false)
  const measure = useCallback(() => setTruncated(isTruncated(ref.current)), [ref])
  const measureContent = useEffectEvent((_content: unknown) => measure())
  useEffect(() => measureContent(content), [content])
  useEffect(() => {
    void document.fonts.ready.then(measure)
    const sizes = new ResizeObserver(measure)
    if (ref.current) sizes.observe(ref.current)
    return () => sizes.disconnect()
  }, [ref, measure])
  return truncated
}

export interface TruncationTooltipProps {
  /** The full text that the tooltip shows. */
  content: ReactNode
  side?: TooltipContentProps['side']
  children: ReactElement
}

/** A tooltip that only opens if the text is truncated. The text is measured on hover, never during render. */
export function TruncationTooltip({ content, side, children }: TruncationTooltipProps) {
  const [open, setOpen] = useState(false)
  return (
    <Tooltip open={open} onOpenChange={(next, { trigger }) => setOpen(next && isTruncated(trigger))}>
      <TooltipTrigger render={children} />
      <TooltipContent side={side}>{content}</TooltipContent>
    </Tooltip>
  )
}

/** Makes truncated text focusable by keyboard. Other text is skipped. */
export function FocusableWhenTruncated({ content, side, children }: TruncationTooltipProps) {
  const element = useRef<HTMLElement>(null)
  const truncated = useIsTruncated(element, content)
  const child = useRender({ render: children, ref: element, props: truncated ? { tabIndex: 0 } : {} })
  return (
    <TruncationTooltip content={content} side={side}>
      {child}
    </TruncationTooltip>
  )
}

export interface TruncatedTooltipProps extends TruncationTooltipProps {
  /** Adds the text to the tab order while it is truncated. */
  focusable?: boolean
}

/** Shows the full text in a tooltip while it is truncated. Without content there is no tooltip. */
export function TruncatedTooltip({ focusable = false, ...props }: TruncatedTooltipProps) {
  if (props.content === null || props.content === undefined) return props.children
  return focusable ? <FocusableWhenTruncated {...props} /> : <TruncationTooltip {...props} />
}
