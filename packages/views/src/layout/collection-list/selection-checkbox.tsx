import { cn } from '@quorvel/core/lib/cn.ts'
import { tick } from '@quorvel/ui/lib/tick-styles.ts'
import { Check, Minus } from 'lucide-react'

interface SelectionCheckboxProps {
  label: string
  checked: boolean | 'mixed'
  disabled?: boolean
  className?: string
  /** The Tab key comes to it. A list that keeps the focus itself has "x" for the same. */
  isReachable?: boolean
  /** With Shift: everything up to here. */
  onToggle: (isRange: boolean) => void
}

/** Light enough for every row of a long list. A press leaves the focus where it is. */
export const SelectionCheckbox = ({
  label,
  checked,
  disabled,
  className,
  isReachable = false,
  onToggle,
}: SelectionCheckboxProps) => (
  <button
    type="button"
    role="checkbox"
    data-slot="checkbox"
    aria-checked={checked}
    aria-label={label}
    disabled={disabled}
    data-disabled={disabled || undefined}
    data-checked={checked === true || undefined}
    data-indeterminate={checked === 'mixed' || undefined}
    tabIndex={isReachable ? 0 : -1}
    // The area around the small box belongs to it as well.
    className={cn(tick, 'relative rounded-xs before:absolute before:-inset-2', className)}
    onMouseDown={(event) => event.preventDefault()}
    onClick={(event) => {
      event.stopPropagation()
      onToggle(event.shiftKey)
    }}
    onAuxClick={(event) => event.stopPropagation()}
  >
    {checked === 'mixed' ? <Minus size={12} /> : checked && <Check size={12} />}
  </button>
)
