/*
 * Combines an icon button with a tooltip and uses one label for both the tooltip and the
 * accessible name. `className` is merged with the rail's style, while the remaining props,
 * including the children, are spread last and can override the defaults.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { TooltipHint, type TooltipHintProps } from '@quorvel/ui/components/tooltip-hint.tsx'
import type { ComponentProps, ReactNode } from 'react'
import { RAIL_ICON_BUTTON_CLASS } from './rail-styles.ts'

interface RailButtonProps extends ComponentProps<'button'> {
  label: string
  shortcut?: ReactNode
  tooltipSide?: TooltipHintProps['side']
}

/** An icon button in the rail. */
export const RailButton = ({ label, shortcut, tooltipSide = 'right', className, ...props }: RailButtonProps) => (
  <TooltipHint label={label} shortcut={shortcut} side={tooltipSide}>
    <button type="button" aria-label={label} className={cn(RAIL_ICON_BUTTON_CLASS, className)} {...props} />
  </TooltipHint>
)
