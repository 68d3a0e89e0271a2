import { dateOnlyToLocalDate, toDateOnly } from '@quorvel/core/lib/dates.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { LazyCalendar } from '@quorvel/ui/components/lazy-calendar.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { DateTriggerContent, type DateTriggerContentProps } from './date-trigger-content.tsx'
import { deferPicker } from './defer-picker.tsx'
import { PickerItem } from './picker-item.tsx'
import type { PickerProps } from './picker-props.ts'
import { PICKER_TRIGGER_CLASS } from './property-picker.tsx'
import { usePickerOpen } from './use-picker-open.ts'
import { usePickerPopup } from './use-picker-popup.ts'

export interface DateOnlyPickerProps extends DateTriggerContentProps, Omit<PickerProps<never>, 'onUpdate' | 'side'> {
  /** Called with a calendar day, or null to clear it. */
  onChange: (value: string | null) => void
  /** The label of the row that clears the day. */
  emptyLabel: string
  defaultOpen?: boolean
}

const triggerContent = ({ value, icon, placeholder, highlightOverdue }: DateOnlyPickerProps) => (
  <DateTriggerContent {...{ value, icon, placeholder, highlightOverdue }} />
)

export function DateOnlyPickerImpl(props: DateOnlyPickerProps) {
  const { value, onChange, emptyLabel, trigger, triggerRender, tooltip, align = 'start' } = props
  const [open, setOpen] = usePickerOpen(props)
  const { trigger: triggerRef, anchor } = usePickerPopup(open)
  const selected = dateOnlyToLocalDate(value)
  const pick = (next: string | null) => {
    onChange(next)
    setOpen(false)
  }
  const button = (
    <PopoverTrigger
      ref={triggerRef}
      render={triggerRender}
      className={triggerRender ? undefined : PICKER_TRIGGER_CLASS}
    >
      {trigger ?? triggerContent(props)}
    </PopoverTrigger>
  )
  return (
    <Popover open={open} onOpenChange={setOpen}>
      {tooltip ? <DeferredTooltip trigger={button} content={tooltip} /> : button}
      <PopoverContent
        anchor={anchor}
        align={align}
        // The calendar moves the focus to its day once it has loaded.
        initialFocus={false}
        className="w-auto gap-0 overflow-hidden p-0"
        onClick={(event) => event.stopPropagation()}
      >
        <div role="listbox" aria-label={emptyLabel} className="border-b border-border p-1">
          <PickerItem selected={value !== undefined && !selected} onClick={() => pick(null)}>
            <span className="text-muted-foreground">{emptyLabel}</span>
          </PickerItem>
        </div>
        <LazyCalendar
          mode="single"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- it was opened to choose a day
          autoFocus
          selected={selected}
          defaultMonth={selected}
          onSelect={(day, _pressed, _modifiers, { detail }) => {
            // A click on the current day removes it, but Enter confirms it. Clicks by key have no `detail`.
            if (day || detail > 0) pick(day ? toDateOnly(day) : null)
            else setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

/** The date picker for all calendar days of issues and projects. */
export const DateOnlyPicker = deferPicker(DateOnlyPickerImpl, triggerContent)
