/*
 * Lets the user choose one of the priorities in `PRIORITY_DISPLAY_ORDER`. The component keeps no
 * priority of its own: a click reports the value through `onUpdate`, and the new value appears
 * once the caller passes it back as `priority`. Only the open state is handled here, through
 * `usePickerOpen`.
 */
import { PRIORITY_DISPLAY_ORDER } from '@quorvel/core/issues/filters/dimensions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import { PriorityBadge } from '../glyphs/priority-badge.tsx'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { deferPicker } from '../../pickers/defer-picker.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { usePickerOpen } from '../../pickers/use-picker-open.ts'

export interface PriorityPickerProps extends PickerProps<{ priority: IssuePriority }> {
  /**
   * Without a priority no row is selected, and the trigger stays empty unless the caller supplies
   * `trigger`.
   */
  priority?: IssuePriority | null
  defaultOpen?: boolean
}

export function PriorityPickerImpl({
  priority,
  onUpdate,
  trigger,
  open: givenOpen,
  onOpenChange,
  defaultOpen,
  ...place
}: PriorityPickerProps) {
  const { t } = useT('issues')
  // Works with `open` left out: the picker then opens and closes by itself and merely tells
  // `onOpenChange`.
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange, defaultOpen })
  return (
    <PropertyPicker
      {...place}
      open={open}
      onOpenChange={setOpen}
      width="w-44"
      trigger={
        trigger ??
        (priority && (
          <>
            <PriorityIcon priority={priority} />
            <span className="truncate">{t(($) => $.priority[priority])}</span>
          </>
        ))
      }
    >
      {PRIORITY_DISPLAY_ORDER.map((value) => (
        <PickerItem
          key={value}
          selected={value === priority}
          onClick={() => {
            // Also called when the current priority is clicked again, so callers can receive an
            // unchanged value.
            onUpdate({ priority: value })
            setOpen(false)
          }}
        >
          <PriorityBadge priority={value} />
        </PickerItem>
      ))}
    </PropertyPicker>
  )
}

export const PriorityPicker = deferPicker(PriorityPickerImpl)
