import { createContext, use, useEffect, useLayoutEffect, useRef, useState, type ReactNode, type RefObject } from 'react'
import { DynamicBlockSkeleton } from '../blocks/dynamic-block-skeleton.tsx'

/** Starts loading early enough that a block is ready when it becomes visible. */
const NEAR_VIEWPORT_ROOT_MARGIN = '600px 0px'

/** Blocks that have been mounted before. They skip the placeholder when a virtual list mounts them again. */
const mountedBlocks = new Set<string>()
const mountedBlockKey = (source: string) => `rich\0${source}`

const ScrollRootContext = createContext<RefObject<HTMLElement | null> | undefined>(undefined)

/** Provides the scroll container of a text. Blocks mount when they come close to its visible part. */
export const RichContentScrollRootProvider = ScrollRootContext

export const useRichContentScrollRoot = (): RefObject<HTMLElement | null> | undefined => use(ScrollRootContext)

interface LazyRichBlockProps {
  /** The height to reserve until the preview has mounted. From then on, the preview reserves its height itself. */
  reservedHeightPx: number
  sourceKey?: string | undefined
  /** The language of the source. */
  language: string
  title?: string | undefined
  children: ReactNode
}

/** Mounts a preview when it comes close to the visible part of the page. */
export function LazyRichBlock({ reservedHeightPx, sourceKey, language, title, children }: LazyRichBlockProps) {
  const shell = useRef<HTMLDivElement>(null)
  const root = useRichContentScrollRoot()
  const key = sourceKey === undefined ? undefined : mountedBlockKey(sourceKey)
  const [isMounted, setMounted] = useState(() => key !== undefined && mountedBlocks.has(key))

  // A layout effect, because an equal block may have been mounted since the first render.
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
      data-code={sourceKey}
      data-language={language}
      data-title={title}
      data-mounted={isMounted ? '' : undefined}
      className="my-3"
      style={isMounted ? undefined : { minHeight: reservedHeightPx }}
    >
      {isMounted ? children : <DynamicBlockSkeleton className="rounded-lg border border-surface-border" />}
    </div>
  )
}
