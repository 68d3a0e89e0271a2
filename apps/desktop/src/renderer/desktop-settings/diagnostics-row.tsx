import { cn } from '@quorvel/core/lib/cn.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import type { ReactNode } from 'react'

interface DiagnosticsRowProps {
  label: string
  value: ReactNode
  /** Shows the value in a monospaced font. Use it for technical values such as ids and versions. */
  mono?: boolean
}

/** A label and its value. If the value is truncated, a tooltip shows all of it, also on keyboard focus. */
export function DiagnosticsRow({ label, value, mono = false }: DiagnosticsRowProps) {
  const text = typeof value === 'string' ? value : undefined
  return (
    <div className="grid grid-cols-[140px_minmax(0,1fr)] items-center gap-4 px-4 py-2">
      <dt className="text-caption text-muted-foreground">{label}</dt>
      <TruncatedTooltip content={text} focusable>
        <dd className={cn('truncate text-label font-normal', mono && 'font-mono text-caption')}>{value}</dd>
      </TruncatedTooltip>
    </div>
  )
}
