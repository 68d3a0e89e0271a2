import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useEffect, useEffectEvent, useRef, useState } from 'react'

export interface InfiniteScrollSentinelProps {
  /** Called when the element scrolls into view. Called again only after it has left the view. */
  onVisible: () => void
  loading: boolean
  /** Text next to the spinner. */
  label?: string
  /** How far outside the viewport the element already counts as visible, as a CSS margin. */
  rootMargin?: string
  className?: string
}

/** An element for the end of a list. Calls `onVisible` to load more when it scrolls into view. */
export function InfiniteScrollSentinel({
  onVisible,
  loading,
  label,
  rootMargin = '100px',
  className,
}: InfiniteScrollSentinelProps) {
  const element = useRef<HTMLDivElement>(null)
  const [isSeen, setSeen] = useState(false)
  const see = useEffectEvent(onVisible)
  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        const { isIntersecting } = entries.at(-1)!
        setSeen(isIntersecting)
        if (isIntersecting) see()
      },
      // `rootMargin` extends the window's viewport, `scrollMargin` that of the surrounding scroll container.
      { rootMargin, scrollMargin: rootMargin },
    )
    observer.observe(element.current!)
    return () => observer.disconnect()
  }, [rootMargin])
  return (
    <div ref={element} aria-hidden className={className}>
      {/* A list also loads when others change it. The spinner is only rendered if the user can see it. */}
      {loading && isSeen && (
        <>
          <Spinner className="size-3.5" />
          {label}
        </>
      )}
    </div>
  )
}
