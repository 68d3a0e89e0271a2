import { cn } from '@quorvel/core/lib/cn.ts'
import { Check, Minus } from 'lucide-react'

/** How many of several records have a value. */
export type SharedState = 'none' | 'some' | 'all'

/** The checkbox of a picker row that shows a value of several records. */
export const StateBox = ({ state }: { state: SharedState }) => (
  <span
    aria-hidden
    data-state={state}
    className={cn(
      'grid size-4 flex-none place-items-center rounded-xs border border-input',
      state !== 'none' && 'border-primary bg-primary text-primary-foreground',
    )}
  >
    {state === 'all' && <Check size={12} />}
    {state === 'some' && <Minus size={12} />}
  </span>
)
