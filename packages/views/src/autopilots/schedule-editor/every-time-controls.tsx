/*
 * Edits a repeated time in two groups: the interval with its unit, and the daily window in which
 * it applies. The value belongs to the caller, and each edit passes a complete new `EveryTime` to
 * `onSet`, with unit and window changes going through `withWindow`. Locally the component
 * remembers just two things: the end hour that the user chose, which the shown one may exceed, and
 * whether a unit was just selected, which decides where the focus goes.
 */
import { clockTime } from '@quorvel/core/lib/two-digits.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { timeParts, type EveryTime } from '@quorvel/core/schedules/schedule-config.ts'
import {
  InputGroup,
  InputGroupAddon,
  InputGroupInput,
  InputGroupSelectTrigger,
  InputGroupText,
  InputGroupTimeInput,
} from '@quorvel/ui/components/input-group.tsx'
import { Select, SelectContent, SelectItem, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Clock } from 'lucide-react'
import { useRef, useState } from 'react'
import { MAX_INTERVAL, shownWindow, withWindow, type IntervalUnit } from './every-time.ts'
import { NumberField } from './number-field.tsx'

interface EveryTimeControlsProps {
  time: EveryTime
  /** The last interval for each unit, which is restored when the user switches back to it. */
  intervalAnchor: Partial<Record<IntervalUnit, number>>
  onSet: (time: EveryTime) => void
  autoFocus?: boolean
}

/** Edits a repeated time such as "Every 2 hours, 09:30 ~ 17:30". */
export function EveryTimeControls({ time, intervalAnchor, onSet, autoFocus }: EveryTimeControlsProps) {
  const { t } = useT('autopilots')
  const group = useRef<HTMLDivElement>(null)
  // A ref, because it is read only when the list of units closes and must not cause a render.
  const hasNewUnit = useRef(false)
  const { unit, interval, minute } = time
  const window = shownWindow(time)
  const [startHour, startMinute] = timeParts(window.from)
  const [endHour, endMinute] = timeParts(window.to)

  // The end of the time window. If the start is moved after the end, the end moves with it. It returns to the chosen
  // value when the start is moved back.
  const [end, setEnd] = useState({ chosen: endHour, shown: endHour })
  // A different end hour than the one recorded here came from outside these controls, so it
  // replaces the chosen hour as well. The handlers below therefore record the hour they are about
  // to request. Otherwise their own change would look foreign and the chosen hour would be lost.
  // React repeats the render at once with the new state.
  if (end.shown !== endHour) setEnd({ chosen: endHour, shown: endHour })

  const units = [
    { value: 'hours', label: t(($) => $.schedule_editor.unit_hours) },
    { value: 'minutes', label: t(($) => $.schedule_editor.unit_minutes) },
  ] as const
  const setUnit = (next: IntervalUnit | null) => {
    // Selecting the current unit again changes nothing, so the flag for the focus stays unset too.
    if (!next || next === unit) return
    hasNewUnit.current = true
    // Without a remembered interval for the new unit, the current number is kept, but reduced to
    // that unit's maximum.
    const kept = intervalAnchor[next] ?? Math.min(interval, MAX_INTERVAL[next])
    onSet(withWindow({ ...time, unit: next, interval: kept }, time.window))
  }
  // In hours, the minute of the field that was edited becomes the minute of the whole schedule. In
  // minutes, the fields show hours only, so the existing `minute` is kept.
  const setWindow = (from: string, to: string, changedMinute: number) =>
    onSet(withWindow({ ...time, minute: unit === 'hours' ? changedMinute : minute }, { from, to }))

  return (
    <div className="grid gap-2 @md/schedule:grid-cols-2">
      <InputGroup ref={group}>
        <InputGroupAddon>
          <InputGroupText>{t(($) => $.schedule_editor.every_prefix)}</InputGroupText>
        </InputGroupAddon>
        <NumberField
          component={InputGroupInput}
          className="min-w-10 tabular-nums"
          value={interval}
          min={1}
          max={MAX_INTERVAL[unit]}
          ariaLabel={t(($) => $.schedule_editor.a11y.interval)}
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- the caller decides
          autoFocus={autoFocus}
          onCommit={(next) => onSet({ ...time, interval: next })}
        />
        <Select items={units} value={unit} onValueChange={setUnit}>
          <InputGroupSelectTrigger aria-label={t(($) => $.schedule_editor.a11y.interval_unit)}>
            <SelectValue />
          </InputGroupSelectTrigger>
          <SelectContent
            alignItemWithTrigger={false}
            // Selecting a unit moves the focus to the number, because users usually want to change it next.
            finalFocus={() => {
              // Closing the list without a new unit leaves the focus to the default behavior. The
              // flag is reset on use, so it counts for one closing only.
              if (!hasNewUnit.current) return true
              hasNewUnit.current = false
              // The ref is on the first group, where the interval is the first input.
              return group.current?.querySelector('input') ?? true
            }}
          >
            {units.map(({ value, label }) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </InputGroup>
      <InputGroup>
        <InputGroupAddon>
          <Clock size={14} />
        </InputGroupAddon>
        <InputGroupTimeInput
          showIcon={false}
          hourOnly={unit === 'minutes'}
          value={window.from}
          hourLabel={t(($) => $.schedule_editor.a11y.window_start_hour)}
          minuteLabel={t(($) => $.schedule_editor.a11y.window_start_minute)}
          onChange={(text) => {
            const [hour, changedMinute] = timeParts(text)
            // Uses the chosen end and not the shown one. With 09:30 ~ 17:30, moving the start to
            // 19 gives max(17, 19) = 19 as the end, while 17 stays chosen. Moving the start back
            // to 10 gives max(17, 10) = 17 again.
            const nextEnd = Math.max(end.chosen, hour)
            setEnd({ chosen: end.chosen, shown: nextEnd })
            setWindow(text, clockTime(nextEnd, endMinute), changedMinute)
          }}
        />
        <span className="text-muted-foreground">~</span>
        <InputGroupTimeInput
          showIcon={false}
          hourOnly={unit === 'minutes'}
          value={window.to}
          hourMin={startHour}
          hourClearTo={23}
          hourLabel={t(($) => $.schedule_editor.a11y.window_end_hour)}
          minuteLabel={t(($) => $.schedule_editor.a11y.window_end_minute)}
          onChange={(text) => {
            const [hour, changedMinute] = timeParts(text)
            // An hour entered for the end becomes the new choice, even if it is before the start.
            // With a start at 9, entering 8 records 8 as chosen and 9 as shown.
            setEnd({ chosen: hour, shown: Math.max(hour, startHour) })
            setWindow(clockTime(startHour, startMinute), text, changedMinute)
          }}
        />
      </InputGroup>
    </div>
  )
}
