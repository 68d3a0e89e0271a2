import { cn } from '@quorvel/core/lib/cn.ts'
import { CheckboxMark } from '@quorvel/ui/components/ui/checkbox.tsx'

interface SelectionCheckboxProps {
  label: string
  checked: boolean | 'mixed'
  disabled?: boolean
  className?: string
  /** With Shift: everything up to here. */
  onToggle: (isRange: boolean) => void
}

/** Out of the tab order and without focus of its own: the list keeps the focus, and "x" does the same by keyboard. */
export const SelectionCheckbox = ({ label, checked, disabled, className, onToggle }: SelectionCheckboxProps) => (
  <button
    type="button"
    role="checkbox"
    aria-checked={checked}
    aria-label={label}
    disabled={disabled}
    tabIndex={-1}
    // The area around the small box belongs to it as well.
    className={cn('relative rounded-xs before:absolute before:-inset-2', className)}
    onMouseDown={(event) => event.preventDefault()}
    onClick={(event) => {
      event.stopPropagation()
      onToggle(event.shiftKey)
    }}
    onAuxClick={(event) => event.stopPropagation()}
  >
    <CheckboxMark checked={checked} />
  </button>
)
