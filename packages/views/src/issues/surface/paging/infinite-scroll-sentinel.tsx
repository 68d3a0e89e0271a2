import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useEffect, useEffectEvent, useRef, useState } from 'react'

export interface InfiniteScrollSentinelProps {
  /** Called each time that it comes into view, not while it stays there. */
  onVisible: () => void
  loading: boolean
  /** Beside the spinner. */
  label?: string
  /** How far beyond the edges it counts as seen. */
  rootMargin?: string
  className?: string
}

/** Stands at the end of a list and asks for the rest of it. */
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
      // The first counts from the window's edges, the second from those of the list that it stands in.
      { rootMargin, scrollMargin: rootMargin },
    )
    observer.observe(element.current!)
    return () => observer.disconnect()
  }, [rootMargin])
  return (
    <div ref={element} aria-hidden className={className}>
      {/* Lists are read again whenever others change them, and most of their ends are far away. */}
      {loading && isSeen && (
        <>
          <Spinner className="size-3.5" />
          {label}
        </>
      )}
    </div>
  )
}
