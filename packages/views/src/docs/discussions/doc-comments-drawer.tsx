import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'
import { usePresence } from '../../popups/use-presence.ts'

interface DocCommentsDrawerProps {
  open: boolean
  reduceMotion: boolean
  children: ReactNode
}

/** The drawer for a document's discussions. It slides in next to the text and reduces its width. */
export function DocCommentsDrawer({ open, reduceMotion, children }: DocCommentsDrawerProps) {
  const { ref, presence } = usePresence<HTMLDivElement>(open)
  if (!presence) return null
  return (
    <div
      ref={ref}
      data-presence={presence}
      inert={presence === 'leaving'}
      className={cn(
        'w-90 flex-none overflow-clip border-l border-border',
        !reduceMotion && 'transition-[width,opacity] duration-[220ms] ease-[cubic-bezier(0.22,1,0.36,1)]',
        'data-[presence=leaving]:w-0 data-[presence=leaving]:opacity-0',
        'data-[presence=entering]:starting:w-0 data-[presence=entering]:starting:opacity-0',
      )}
    >
      {children}
    </div>
  )
}
