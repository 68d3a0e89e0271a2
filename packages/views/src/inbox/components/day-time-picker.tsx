import { useT } from '@quorvel/core/lib/use-t.ts'
import { LazyCalendar } from '@quorvel/ui/components/lazy-calendar.tsx'
import { TimeInput } from '@quorvel/ui/components/time-input.tsx'
import type { KeyboardEvent } from 'react'

/** A calendar day, at its start, and a time such as "09:30". */
export interface DayAndTime {
  day: Date
  time: string
}

interface DayTimePickerProps {
  value: DayAndTime
  onChange: (value: DayAndTime) => void
  /** Called for Enter in the time field or on the chosen day. */
  onSubmit: () => void
  /** Today is the first day that can be chosen. */
  now: Date
  lastDay: Date
  /** Shown before the time. */
  timeLabel?: string
  /** Moves the focus to the chosen day once the calendar has loaded. */
  autoFocus?: boolean
}

/** A calendar and a time field to choose a moment in the future. */
export function DayTimePicker({ value, onChange, onSubmit, now, lastDay, timeLabel, autoFocus }: DayTimePickerProps) {
  const { t } = useT('inbox')
  const submit = (event: KeyboardEvent) => {
    const { key, target, repeat, defaultPrevented } = event
    if (key !== 'Enter' || repeat || defaultPrevented) return
    if (!(target as Element).matches('input, [data-selected-single=true]')) return
    event.preventDefault()
    onSubmit()
  }
  return (
    <div role="presentation" onKeyDown={submit}>
      <LazyCalendar
        mode="single"
        required
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the caller decides
        autoFocus={autoFocus}
        selected={value.day}
        defaultMonth={value.day}
        startMonth={now}
        endMonth={lastDay}
        disabled={[{ before: now }, { after: lastDay }]}
        onSelect={(day: Date) => onChange({ ...value, day })}
      />
      <div className="flex items-center justify-between gap-2 px-3 pb-1 text-label font-normal text-muted-foreground">
        {timeLabel}
        <TimeInput
          value={value.time}
          onChange={(time) => onChange({ ...value, time })}
          hourLabel={t(($) => $.snooze.picker_hour)}
          minuteLabel={t(($) => $.snooze.picker_minute)}
        />
      </div>
    </div>
  )
}
