import { cn } from '@quorvel/core/lib/cn.ts'
import { useId, type ReactNode } from 'react'
import { Button, type ButtonProps } from './button.tsx'
import { Tooltip, TooltipContent, TooltipTrigger, type TooltipContentProps } from './tooltip.tsx'

export interface IconButtonProps extends ButtonProps {
  /** Accessible name and tooltip. */
  label: string
  /** Keys, shown after the label. */
  shortcut?: ReactNode
  /** Why it is disabled: the button then stays in the focus order and says so. */
  disabledReason?: ReactNode
  tooltipSide?: TooltipContentProps['side']
}

/** In rows that repeat by the hundred, use `DeferredTooltip` instead: each of these mounts a tooltip. */
export function IconButton({
  label,
  shortcut,
  disabledReason,
  tooltipSide = 'top',
  disabled = false,
  focusableWhenDisabled = false,
  size = 'icon-sm',
  variant = 'ghost',
  className,
  children,
  'aria-describedby': describedBy,
  ...props
}: IconButtonProps) {
  const reasonId = useId()
  const reason = disabled && disabledReason ? disabledReason : undefined
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <Button
            {...props}
            {...{ size, variant, disabled }}
            focusableWhenDisabled={focusableWhenDisabled || reason !== undefined}
            aria-label={label}
            aria-describedby={reason ? reasonId : describedBy}
            className={cn(className)}
          />
        }
      >
        {children}
        {reason && (
          <span id={reasonId} className="sr-only">
            {reason}
          </span>
        )}
      </TooltipTrigger>
      <TooltipContent side={tooltipSide}>
        {reason ?? (
          <>
            {label}
            {shortcut}
          </>
        )}
      </TooltipContent>
    </Tooltip>
  )
}
