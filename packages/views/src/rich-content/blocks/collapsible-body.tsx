/*
 * Limits content to 480 px until the reader expands it, then lets it grow smoothly to its full
 * height. The outer element of a body gets the height limit, while the inner element is measured,
 * so clipping never changes the measured height. The parent owns the collapsed state: a click only
 * calls its callback, and the changed prop then starts the animation. One variant takes this state
 * from outside, the other measures its content and keeps the state itself.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { ChevronDown } from 'lucide-react'
import {
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type CSSProperties,
  type ReactNode,
  type RefObject,
  type TransitionEvent,
} from 'react'

/** Higher content is cut off until the user expands it. */
export const DYNAMIC_BLOCK_COLLAPSE_AT_PX = 480
/** Slightly longer than the transition, because its end event doesn't fire if the block is hidden meanwhile. */
const EXPAND_LIMIT_MS = 240

interface SmoothExpand {
  style: CSSProperties | undefined
  onTransitionEnd: (event: TransitionEvent) => void
}

/**
 * Returns the style for the element that clips `innerRef`. CSS can't animate a height to "none", so it is animated
 * to the content's height first.
 */
export function useSmoothExpandStyle(collapsed: boolean, innerRef: RefObject<HTMLElement | null>): SmoothExpand {
  // The temporary height limit in pixels while the block expands. Undefined means that no
  // animation is running.
  const [growing, setGrowing] = useState<number>()
  const wasCollapsed = useRef(collapsed)
  // A layout effect runs before the browser paints. With a normal effect, the expanded content
  // could be visible at its full height for a moment before it jumps back to 480 px.
  useLayoutEffect(() => {
    // Only the change from collapsed to expanded is animated, not the first render and not
    // collapsing again.
    const expands = wasCollapsed.current && !collapsed
    wasCollapsed.current = collapsed
    const height = innerRef.current?.scrollHeight ?? 0
    if (!expands || height <= DYNAMIC_BLOCK_COLLAPSE_AT_PX) return undefined
    if (prefersReducedMotion()) return undefined
    setGrowing(DYNAMIC_BLOCK_COLLAPSE_AT_PX)
    // The new limit waits for the next frame, because the transition needs 480 px as its start.
    // For content of 900 px, the limit goes from 480 to 900 and is then removed.
    const frame = requestAnimationFrame(() => setGrowing(height))
    return () => cancelAnimationFrame(frame)
  }, [collapsed, innerRef])
  // Each change of the limit restarts the timer, so the full time counts from the last step.
  // Removing the limit afterwards lets content that grows later stay visible.
  useEffect(() => {
    if (growing === undefined) return undefined
    const timer = setTimeout(() => setGrowing(undefined), EXPAND_LIMIT_MS)
    return () => clearTimeout(timer)
  }, [growing])
  // While collapsed, the fixed limit wins over a leftover animation value.
  const maxHeight = collapsed ? DYNAMIC_BLOCK_COLLAPSE_AT_PX : growing
  return {
    style: maxHeight === undefined ? undefined : { maxHeight },
    onTransitionEnd: ({ target, currentTarget, propertyName }) => {
      // Transition events bubble, so those of elements in the content must not end the animation.
      if (target === currentTarget && propertyName === 'max-height') setGrowing(undefined)
    },
  }
}

/** Returns whether an element is too high to be shown completely. Keeps the last result while the element is hidden. */
export function useIsTooHigh(): [isTooHigh: boolean, measureRef: (element: HTMLElement | null) => void] {
  const [isTooHigh, setTooHigh] = useState(false)
  const sizes = useRef<ResizeObserver>(undefined)
  // Must keep its identity, because React detaches and attaches a ref callback that changes, which
  // would create a new observer on every render.
  const measureRef = useCallback((element: HTMLElement | null) => {
    // React calls this with null when the element goes away, so this also ends the observation
    // then.
    sizes.current?.disconnect()
    if (!element) return
    const measure = () => {
      // A hidden element has a height of 0, which says nothing about its content. Exactly 480 px
      // still counts as fitting.
      if (element.offsetHeight > 0) setTooHigh(element.offsetHeight > DYNAMIC_BLOCK_COLLAPSE_AT_PX)
    }
    measure()
    sizes.current = new ResizeObserver(measure)
    sizes.current.observe(element)
  }, [])
  return [isTooHigh, measureRef]
}

interface CollapsibleBodyProps {
  collapsed: boolean
  onExpand: () => void
  /** Receives the content's element, which always has its full height. */
  measureRef?: ((element: HTMLElement | null) => void) | undefined
  children: ReactNode
}

export function CollapsibleBody({ collapsed, onExpand, measureRef, children }: CollapsibleBodyProps) {
  const { t } = useT('editor')
  const inner = useRef<HTMLDivElement | null>(null)
  const { style, onTransitionEnd } = useSmoothExpandStyle(collapsed, inner)
  const attach = useCallback(
    (element: HTMLDivElement | null) => {
      inner.current = element
      measureRef?.(element)
    },
    [measureRef],
  )
  return (
    <div
      data-collapsed={collapsed ? '' : undefined}
      style={style}
      onTransitionEnd={onTransitionEnd}
      className={cn(
        'relative transition-[max-height] duration-200 ease-(--ease-out) motion-reduce:transition-none',
        style && 'overflow-hidden',
      )}
    >
      <div ref={attach}>{children}</div>
      {collapsed && (
        <>
          <div className="pointer-events-none absolute inset-x-0 bottom-0 h-24 bg-linear-to-b from-transparent to-surface" />
          <Button
            variant="outline"
            size="sm"
            className="absolute bottom-3 left-1/2 -translate-x-1/2"
            onClick={onExpand}
          >
            {t(($) => $.dynamic_block.show_all)}
            <ChevronDown size={14} />
          </Button>
        </>
      )}
    </div>
  )
}

export function SelfCollapsingBody({ children }: { children: ReactNode }) {
  const [isTooHigh, measureRef] = useIsTooHigh()
  // Stays true while the component is mounted, even if the content shrinks and grows again.
  const [expanded, setExpanded] = useState(false)
  return (
    <CollapsibleBody collapsed={isTooHigh && !expanded} onExpand={() => setExpanded(true)} measureRef={measureRef}>
      {children}
    </CollapsibleBody>
  )
}
