/*
 * Renders an icon button that opens a popover with the controls passed as children. Neither the
 * settings nor the popover's open state is held here, so the caller owns the values and decides
 * through `onReset` whether the reset button is shown.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { SlidersHorizontal } from 'lucide-react'
import type { ReactNode } from 'react'
import { TREE_ROW_BUTTON_CLASS } from '../panel-row.ts'

interface SectionSettingsPopoverProps {
  /** The button's accessible name. */
  label: string
  className?: string
  /** Resets the settings to their defaults. Undefined if they are unchanged. */
  onReset?: (() => void) | undefined
  children: ReactNode
}

/** A button in a section's header that opens the section's settings. */
export function SectionSettingsPopover({ label, className, onReset, children }: SectionSettingsPopoverProps) {
  const { t } = useT('layout')
  // The label is used twice: as the tooltip for sighted users and as `aria-label`, since the icon
  // gives the button no text. Resetting only calls `onReset` and doesn't ask the popover to close.
  return (
    <Popover>
      <DeferredTooltip
        content={label}
        trigger={
          <PopoverTrigger aria-label={label} className={cn(TREE_ROW_BUTTON_CLASS, className)}>
            <SlidersHorizontal />
          </PopoverTrigger>
        }
      />
      <PopoverContent side="right" align="start" sideOffset={8} className="w-80 gap-4 overflow-y-auto">
        {children}
        {onReset && (
          <Button variant="ghost" size="sm" className="self-end" onClick={onReset}>
            {t(($) => $.panels.work.reset)}
          </Button>
        )}
      </PopoverContent>
    </Popover>
  )
}
