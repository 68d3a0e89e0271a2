/*
 * Keeps collapsible content mounted for as long as its height transition needs, then removes it.
 * `usePresence` turns `open` into a presence value, which drives both the class names and the
 * context given to the content.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { use, type ReactNode } from 'react'
import { usePresence } from '../popups/use-presence.ts'
import { PanelDisclosureSettledContext } from './panel-disclosure-settled.ts'

interface PanelDisclosureProps {
  open: boolean
  id?: string
  /** The value of the element's `data-slot` attribute. */
  slot?: string
  className?: string
  children: ReactNode
}

/** Expands and collapses in place. Collapsed content is unmounted, so that its queries stop. */
export function PanelDisclosure({ open, id, slot, className, children }: PanelDisclosureProps) {
  // The presence outlasts `open`: while it is `leaving`, the content is still mounted, but inert,
  // so that its height can shrink to 0.
  const { ref, presence } = usePresence<HTMLDivElement>(open)
  // Comes from the disclosure around this one. While that one is moving, the content here gets
  // false even if this one is already `present`.
  const isAroundSettled = use(PanelDisclosureSettledContext)
  if (!presence) return null
  return (
    <div
      ref={ref}
      id={id}
      data-slot={slot}
      data-presence={presence}
      inert={presence === 'leaving'}
      className={cn(
        'transition-[height,opacity] [interpolate-size:allow-keywords] motion-reduce:transition-none',
        'not-data-[presence=present]:overflow-clip data-[presence=leaving]:h-0 data-[presence=leaving]:opacity-0',
        'data-[presence=entering]:starting:h-0 data-[presence=entering]:starting:opacity-0',
        className,
      )}
    >
      <PanelDisclosureSettledContext value={isAroundSettled && presence === 'present'}>
        {children}
      </PanelDisclosureSettledContext>
    </div>
  )
}
