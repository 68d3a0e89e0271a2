import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

interface DraftFieldRowProps {
  label: string
  description?: string
  /** Places the label above the control instead of beside it. */
  compact?: boolean
  align?: 'center' | 'start'
  /** The id of the control that belongs to the label. */
  htmlFor?: string
  children: ReactNode
}

/** A row with the label and control for one field of a new agent. */
export const DraftFieldRow = ({
  label,
  description,
  compact = false,
  align = 'center',
  htmlFor,
  children,
}: DraftFieldRowProps) => (
  <div
    className={cn(
      'flex flex-col gap-2 py-3 pr-3 pl-4',
      !compact && 'sm:grid sm:grid-cols-[minmax(0,1fr)_minmax(17.5rem,1.2fr)] sm:gap-6',
      !compact && (align === 'center' ? 'sm:items-center' : 'sm:items-start'),
    )}
  >
    <div className="min-w-0">
      {htmlFor ? (
        <label htmlFor={htmlFor} className="text-body font-medium">
          {label}
        </label>
      ) : (
        <div className="text-body font-medium">{label}</div>
      )}
      {description && <p className="mt-0.5 text-caption text-pretty text-muted-foreground">{description}</p>}
    </div>
    <div className="min-w-0">{children}</div>
  </div>
)
