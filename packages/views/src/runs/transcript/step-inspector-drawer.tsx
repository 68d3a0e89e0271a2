import { cn } from '@quorvel/core/lib/cn.ts'
import { useState, type ReactNode } from 'react'
import { usePresence } from '../../popups/use-presence.ts'

interface StepInspectorDrawerProps {
  /** Covers the whole list instead of opening next to it. */
  isMobile: boolean
  reduceMotion: boolean
  /** The details of a step. Pass null to close the drawer. It then keeps its last content during the animation. */
  children: ReactNode
}

export function StepInspectorDrawer({ isMobile, reduceMotion, children }: StepInspectorDrawerProps) {
  const isOpen = Boolean(children)
  const { ref, presence } = usePresence<HTMLDivElement>(isOpen)
  const [held, setHeld] = useState(children)
  if (children && children !== held) setHeld(children)
  if (!presence) return null
  return (
    <div
      ref={ref}
      inert={!isOpen}
      data-slot="step-drawer"
      className={cn(
        'flex-none overflow-hidden border-border bg-popover',
        isMobile
          ? 'absolute inset-0 z-10 transition-opacity starting:opacity-0'
          : 'border-l transition-[width,opacity] starting:w-0 starting:opacity-0',
        isOpen
          ? cn('opacity-100 duration-200 ease-out', !isMobile && 'w-[26rem]')
          : cn('opacity-0 duration-150 ease-in', !isMobile && 'w-0'),
        reduceMotion && 'transition-none',
      )}
    >
      {/* Has its final width, so that the text doesn't wrap again during the animation. */}
      <div className={cn('h-full', !isMobile && 'w-[26rem]')}>{children || held}</div>
    </div>
  )
}
