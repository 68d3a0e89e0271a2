/*
 * Draws a tick box in two forms: a working Base UI control and a plain span that only displays a
 * state it is given. Both take their base look from `tick` and show a minus for the mixed state.
 */
import { Checkbox as Base } from '@base-ui/react/checkbox'
import { cn } from '@quorvel/core/lib/cn.ts'
import { Check, Minus } from 'lucide-react'
import { tick } from '../lib/tick-styles.ts'
import type { PlainClass } from '../lib/plain-class.ts'

export type CheckboxProps = PlainClass<Base.Root.Props>

export function Checkbox({ className, ...props }: CheckboxProps) {
  return (
    <Base.Root data-slot="checkbox" className={cn(tick, 'peer rounded-xs', className)} {...props}>
      <Base.Indicator
        render={(marks, { indeterminate }) => (
          <span {...marks}>{indeterminate ? <Minus size={12} /> : <Check size={12} />}</span>
        )}
      />
    </Base.Root>
  )
}

export interface CheckboxMarkProps {
  /**
   * `'mixed'` is a truthy string, so `CheckboxMark` compares exactly; otherwise a mixed mark would
   * also carry `data-checked`. A false state becomes `undefined`, which makes React leave the
   * attribute out.
   */
  checked: boolean | 'mixed'
  className?: string
}

/** Looks like a checkbox, but can't be clicked. For lists in which the whole cell is clickable. */
export const CheckboxMark = ({ checked, className }: CheckboxMarkProps) => (
  <span
    aria-hidden
    data-checked={checked === true || undefined}
    data-indeterminate={checked === 'mixed' || undefined}
    className={cn(tick, 'rounded-xs', className)}
  >
    {checked === 'mixed' ? <Minus size={12} /> : checked && <Check size={12} />}
  </span>
)
