/*
 * Shows a grid of icon buttons with the chosen one highlighted, and its name next to the heading.
 * It keeps no state: clicks report a key or a removal, and the caller passes the new `value` back
 * and decides whether to close. A key that isn't among the options highlights nothing and shows no
 * name, but can still be removed.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { X } from 'lucide-react'
import { findPropertyIcon, PROPERTY_ICON_OPTIONS } from './property-icon-options.ts'

interface PropertyIconPickerProps {
  /** Key of the chosen icon, or an empty string. */
  value: string
  /**
   * Used twice: as the visible heading and as the accessible name of the group of buttons.
   */
  label: string
  removeLabel: string
  onSelect: (key: string) => void
  /**
   * Reachable only while `value` isn't empty, since the button is left out otherwise.
   */
  onRemove: () => void
}

/** Grid of icons for a property. */
export const PropertyIconPicker = ({ value, label, removeLabel, onSelect, onRemove }: PropertyIconPickerProps) => (
  <div className="flex flex-col gap-2">
    <div className="flex items-baseline justify-between gap-2 px-1 text-label font-normal">
      <span className="font-medium">{label}</span>
      <span className="truncate text-muted-foreground">{findPropertyIcon(value)?.label}</span>
    </div>
    <div role="group" aria-label={label} className="grid grid-cols-6 gap-1">
      {PROPERTY_ICON_OPTIONS.map(({ value: key, label: name, Icon }) => (
        <DeferredTooltip
          key={key}
          content={name}
          trigger={
            <Button
              variant="ghost"
              size="icon-sm"
              aria-label={name}
              aria-pressed={key === value}
              className={cn(key === value && 'bg-accent text-accent-foreground')}
              onClick={() => onSelect(key)}
            >
              <Icon />
            </Button>
          }
        />
      ))}
    </div>
    {value && (
      <div className="border-t border-border pt-2">
        <Button variant="ghost" size="sm" className="w-full justify-start" onClick={onRemove}>
          <X />
          {removeLabel}
        </Button>
      </div>
    )}
  </div>
)
