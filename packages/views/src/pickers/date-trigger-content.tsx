import { cn } from '@quorvel/core/lib/cn.ts'
import { formatDateOnly, isPastDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale } from '@quorvel/core/lib/use-t.ts'
import type { ReactNode } from 'react'

export interface DateTriggerContentProps {
  /** Null if there is no day, undefined if the picker is for several records whose days differ. */
  value: string | null | undefined
  icon: ReactNode
  placeholder: string
  highlightOverdue?: boolean
}

export function DateTriggerContent({ value, icon, placeholder, highlightOverdue = false }: DateTriggerContentProps) {
  const day = formatDateOnly(value, { month: 'short', day: 'numeric' }, useLocale())
  const isOverdue = highlightOverdue && isPastDateOnly(value)
  return (
    <span
      className={cn(
        'inline-flex min-w-0 items-center gap-1.5 [&>.lucide]:text-muted-foreground',
        !day && 'text-muted-foreground',
        isOverdue && 'text-destructive [&>.lucide]:text-destructive',
      )}
    >
      {icon}
      <span className="truncate tabular-nums">{day || placeholder}</span>
    </span>
  )
}
