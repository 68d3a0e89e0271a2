import { cn } from '@quorvel/core/lib/cn.ts'
import { useEffect, useRef, type ReactNode } from 'react'
import { usePresence } from '../../popups/use-presence.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'

interface RevealProps {
  show: boolean
  children: ReactNode
  /** Called when the content has reached its full height. */
  onShown?: () => void
}

/** Expands and collapses its content. Doesn't animate on the first render. */
export function Reveal({ show, children, onShown }: RevealProps) {
  const { ref, presence } = usePresence<HTMLDivElement>(show)
  const shown = useLatest(onShown)
  const last = useRef(presence)
  useEffect(() => {
    if (last.current === 'entering' && presence === 'present') shown.current?.()
    last.current = presence
  }, [presence, shown])
  if (!presence) return null
  return (
    <div
      ref={ref}
      data-presence={presence}
      inert={presence === 'leaving'}
      className={cn(
        'transition-[height,opacity] duration-[180ms] ease-out [interpolate-size:allow-keywords] motion-reduce:transition-none',
        'not-data-[presence=present]:overflow-clip data-[presence=leaving]:h-0 data-[presence=leaving]:opacity-0',
        'data-[presence=entering]:starting:h-0 data-[presence=entering]:starting:opacity-0',
      )}
    >
      {children}
    </div>
  )
}
