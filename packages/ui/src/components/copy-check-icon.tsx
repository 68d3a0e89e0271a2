import { cn } from '@quorvel/core/lib/cn.ts'
import { Check, Copy } from 'lucide-react'
import { useState } from 'react'

export interface CopyCheckIconProps {
  copied: boolean
  className?: string
  copyClassName?: string
}

/** The icon of a copy button. It changes to a check mark while `copied` is true. The initial icon isn't animated. */
export function CopyCheckIcon({ copied, className, copyClassName }: CopyCheckIconProps) {
  const [seen, setSeen] = useState({ copied, hasChanged: false })
  if (seen.copied !== copied) setSeen({ copied, hasChanged: true })
  const Glyph = copied ? Check : Copy
  return (
    <span
      aria-hidden
      data-slot="copy-check-icon"
      data-copied={copied ? '' : undefined}
      className={cn('inline-flex size-4 shrink-0 items-center justify-center', className)}
    >
      <Glyph
        // The key remounts the icon, which restarts its animation.
        key={copied ? 'check' : 'copy'}
        size={16}
        className={cn(
          (seen.hasChanged || seen.copied !== copied) &&
            'motion-safe:animate-in motion-safe:duration-140 motion-safe:ease-(--ease-out) motion-safe:fade-in-0 motion-safe:zoom-in-50',
          copied ? 'text-success' : copyClassName,
        )}
      />
    </span>
  )
}
