import { cn } from '@quorvel/core/lib/cn.ts'
import { X } from 'lucide-react'
import type { ComponentProps } from 'react'
import { TooltipHint } from './tooltip-hint.tsx'

const pill = cn(
  'inline-flex h-(--button-height-sm) max-w-full min-w-0 items-center rounded-full border border-border bg-transparent',
  'text-label font-normal text-muted-foreground transition-colors select-none',
)
const inside = 'flex min-w-0 items-center gap-1.5 px-2.5'

/** The trigger for a property in a form, shown as a pill. */
export function PillButton({ className, type = 'button', ...props }: ComponentProps<'button'>) {
  return (
    <button
      data-slot="pill-button"
      type={type}
      className={cn(
        pill,
        inside,
        'enabled:hover:bg-accent enabled:hover:text-accent-foreground disabled:opacity-50',
        'data-popup-open:bg-accent data-popup-open:text-accent-foreground',
        className,
      )}
      {...props}
    />
  )
}

export interface ClearablePillButtonProps extends ComponentProps<'button'> {
  /** Called when the clear button is pressed. Omit it while there is no value to clear. */
  onClear?: () => void
  clearLabel: string
}

/**
 * A pill with an additional button that clears its value. The wrapper element is always rendered: the value can change
 * while the trigger's popup is closing, and remounting the trigger would lose the focus.
 */
export function ClearablePillButton({
  onClear,
  clearLabel,
  disabled,
  className,
  children,
  ...props
}: ClearablePillButtonProps) {
  const clearable = onClear !== undefined && !disabled
  return (
    <span
      data-slot="clearable-pill-button"
      data-disabled={disabled || undefined}
      className={cn(
        pill,
        'not-data-disabled:hover:bg-accent not-data-disabled:hover:text-accent-foreground data-disabled:opacity-50',
        'has-data-popup-open:bg-accent has-data-popup-open:text-accent-foreground',
        className,
      )}
    >
      <button
        type="button"
        disabled={disabled}
        className={cn(inside, 'h-full rounded-full', clearable && 'pr-1')}
        {...props}
      >
        {children}
      </button>
      {clearable && (
        <TooltipHint label={clearLabel}>
          <button
            type="button"
            aria-label={clearLabel}
            className="mr-1 flex size-5 flex-none items-center justify-center rounded-full text-muted-foreground hover:text-foreground"
            onClick={(event) => {
              event.stopPropagation()
              onClear()
            }}
          >
            <X size={12} />
          </button>
        </TooltipHint>
      )}
    </span>
  )
}
