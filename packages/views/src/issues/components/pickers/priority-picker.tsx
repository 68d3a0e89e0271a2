/*
 * Lets people choose a priority from a fixed list, drawn as coloured badges in display order.
 * PriorityPicker mounts the full picker through DeferredPopup where it can, and directly where the
 * caller has a say in the open state or gives no trigger content. PriorityPickerImpl then draws
 * trigger and list, passes a pick to `onUpdate` and closes.
 */
import { PRIORITY_DISPLAY_ORDER } from '@quorvel/core/issues/filters/dimensions.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import { useState } from 'react'
import { DeferredPopup } from '../../../common/deferred-popup.tsx'
import { PRIORITY_CONFIG } from '../glyphs/priority-config.ts'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { PickerItem } from './picker-item.tsx'
import { hasTriggerContent, type PickerProps } from './picker-props.ts'
import { PICKER_TRIGGER_CLASS, PropertyPicker } from './property-picker.tsx'

export interface PriorityPickerProps extends PickerProps<{ priority: IssuePriority }> {
  /**
   * With null or undefined no row is selected, and the default trigger has no content.
   */
  priority?: IssuePriority | null
  defaultOpen?: boolean
}

export function PriorityPicker(props: PriorityPickerProps) {
  const { trigger, triggerRender, tooltip, open, onOpenChange, defaultOpen } = props
  // Passing `defaultOpen` is enough, even as false: DeferredPopup keeps an open state of its own
  // and isn't given that value.
  const isControlled = open !== undefined || onOpenChange !== undefined || defaultOpen !== undefined
  if (isControlled || !hasTriggerContent(props)) return <PriorityPickerImpl {...props} />
  return (
    <DeferredPopup {...{ trigger, triggerRender, tooltip }} triggerClassName={PICKER_TRIGGER_CLASS}>
      {(isOpen, setOpen) => <PriorityPickerImpl {...props} open={isOpen} onOpenChange={setOpen} />}
    </DeferredPopup>
  )
}

export function PriorityPickerImpl({
  priority,
  onUpdate,
  trigger,
  open: givenOpen,
  onOpenChange,
  defaultOpen = false,
  ...place
}: PriorityPickerProps) {
  const { t } = useT('issues')
  // `defaultOpen` is read on the first render only; changing it later neither opens nor closes the
  // picker.
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const setOpen = onOpenChange ?? setOwnOpen
  return (
    <PropertyPicker
      {...place}
      open={givenOpen ?? ownOpen}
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
      {PRIORITY_DISPLAY_ORDER.map((value) => {
        // Colours the whole badge, which is why the icon inside is told to inherit its colour.
        const { badgeBg, badgeText } = PRIORITY_CONFIG[value]
        return (
          <PickerItem
            key={value}
            selected={value === priority}
            onClick={() => {
              // Also runs for the priority that is already selected, so `onUpdate` can get an
              // unchanged value.
              onUpdate({ priority: value })
              setOpen(false)
            }}
          >
            <span className={cn('-ml-1 inline-flex items-center gap-2 rounded-sm px-1 py-0.5', badgeBg, badgeText)}>
              <PriorityIcon priority={value} inheritColor className="size-3" />
              {t(($) => $.priority[value])}
            </span>
          </PickerItem>
        )
      })}
    </PropertyPicker>
  )
}
