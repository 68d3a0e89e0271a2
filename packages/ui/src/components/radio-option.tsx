import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'
import { RadioGroupItem } from './radio-group.tsx'

export interface RadioOptionProps<Value> {
  value: Value
  title: ReactNode
  /** A text below the title that describes the effect of the option. */
  hint?: ReactNode
  icon?: ReactNode
  disabled?: boolean
  className?: string
}

/** An option of a `RadioGroup` with its text. The whole row is clickable. */
export const RadioOption = <Value,>({ value, title, hint, icon, disabled, className }: RadioOptionProps<Value>) => (
  <label
    className={cn(
      'flex items-start gap-2.5 rounded-sm px-2 py-1.5 has-data-checked:bg-accent',
      disabled ? 'opacity-60' : 'cursor-pointer not-has-data-checked:hover:bg-surface-hover',
      className,
    )}
  >
    <RadioGroupItem value={value} disabled={disabled} className="mt-px" />
    {icon}
    <span className="min-w-0">
      <span className="block text-label wrap-anywhere">{title}</span>
      {hint && <span className="block text-caption wrap-anywhere text-muted-foreground">{hint}</span>}
    </span>
  </label>
)
