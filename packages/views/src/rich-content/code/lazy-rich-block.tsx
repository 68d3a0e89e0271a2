import { createContext, use, useEffect, useLayoutEffect, useRef, useState, type ReactNode, type RefObject } from 'react'
import { DynamicBlockSkeleton } from '../blocks/dynamic-block-skeleton.tsx'

/** Far enough for a block to be ready when it scrolls into sight. */
const NEAR_VIEWPORT_ROOT_MARGIN = '600px 0px'

/** Blocks that were mounted once, so that a row that scrolls back into a list shows them without a placeholder. */
const mountedBlocks = new Set<string>()
const mountedBlockKey = (source: string) => `rich\0${source}`

const ScrollRootContext = createContext<RefObject<HTMLElement | null> | undefined>(undefined)

/** For texts inside a container that scrolls by itself: live blocks mount when they come near its visible part. */
export const RichContentScrollRootProvider = ScrollRootContext

export const useRichContentScrollRoot = (): RefObject<HTMLElement | null> | undefined => use(ScrollRootContext)

interface LazyRichBlockProps {
  /** Kept free before and after mounting, so that the page doesn't jump. */
  reservedHeightPx: number
  sourceKey?: string | undefined
  children: ReactNode
}

/** Mounts a diagram or a small page when it comes near the visible part of the page. */
export function LazyRichBlock({ reservedHeightPx, sourceKey, children }: LazyRichBlockProps) {
  const shell = useRef<HTMLDivElement>(null)
  const root = useRichContentScrollRoot()
  const key = sourceKey === undefined ? undefined : mountedBlockKey(sourceKey)
  const [isMounted, setMounted] = useState(() => key !== undefined && mountedBlocks.has(key))

  // Before the first paint, for a block that streamed in beside the same one.
  useLayoutEffect(() => {
    if (key !== undefined && mountedBlocks.has(key)) setMounted(true)
  }, [key])
  useEffect(() => {
    if (isMounted) {
      if (key !== undefined) mountedBlocks.add(key)
      return undefined
    }
    if (typeof IntersectionObserver === 'undefined') {
      setMounted(true)
      return undefined
    }
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setMounted(true)
      },
      { root: root?.current ?? null, rootMargin: NEAR_VIEWPORT_ROOT_MARGIN },
    )
    observer.observe(shell.current!)
    return () => observer.disconnect()
  }, [isMounted, key, root])

  return (
    <div
      ref={shell}
      data-rich-block-shell=""
      data-mounted={isMounted ? '' : undefined}
      className="my-3"
      style={{ minHeight: reservedHeightPx }}
    >
      {isMounted ? children : <DynamicBlockSkeleton className="rounded-lg border border-surface-border" />}
    </div>
  )
}
