import { useId, type ReactNode } from 'react'
import { Button, type ButtonProps } from './button.tsx'
import { Tooltip, TooltipContent, TooltipTrigger, type TooltipContentProps } from './tooltip.tsx'

export interface IconButtonProps extends ButtonProps {
  /** The text of the tooltip. It is also the accessible name, unless `aria-label` is set. */
  label: string
  /** The keyboard shortcut shown after the label. */
  shortcut?: ReactNode
  /** Why the button is disabled. It then stays focusable and shows the reason in its tooltip. */
  disabledReason?: ReactNode
  tooltipSide?: TooltipContentProps['side']
}

/**
 * A button that only shows an icon, with a tooltip. Each of these mounts a tooltip, so use `DeferredTooltip` in long
 * lists.
 */
export function IconButton({
  label,
  shortcut,
  disabledReason,
  tooltipSide = 'top',
  disabled = false,
  focusableWhenDisabled = false,
  size = 'icon-sm',
  variant = 'ghost',
  children,
  'aria-label': name = label,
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
            aria-label={name}
            aria-describedby={reason ? reasonId : describedBy}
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
