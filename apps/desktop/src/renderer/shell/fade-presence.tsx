import { cn } from '@quorvel/core/lib/cn.ts'
import { useLastWhileOpen } from '@quorvel/views/popups/last-while-open.tsx'
import { usePresence } from '@quorvel/views/popups/use-presence.ts'
import type { ComponentProps, ReactNode } from 'react'

interface FadePresenceProps<Value> extends Omit<ComponentProps<'div'>, 'children'> {
  /** With null, the last content fades out and is removed. */
  value: Value | null
  children: (value: Value) => ReactNode
}

/** Fades its content in and out. Content that is present on mount doesn't fade in. */
export function FadePresence<Value>({ value, className, children, ...props }: FadePresenceProps<Value>) {
  const { ref, presence } = usePresence<HTMLDivElement>(value !== null)
  const shown = useLastWhileOpen(value !== null, value)
  if (!presence || shown === null) return null
  return (
    <div
      ref={ref}
      data-presence={presence}
      inert={presence === 'leaving'}
      className={cn(
        'transition-opacity motion-reduce:transition-none data-[presence=entering]:starting:opacity-0',
        'data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in',
        className,
      )}
      {...props}
    >
      {children(shown)}
    </div>
  )
}
