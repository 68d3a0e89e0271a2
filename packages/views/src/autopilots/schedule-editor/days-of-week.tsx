/*
 * Renders the days of the week as toggle buttons, with short names in the user's language. The
 * selection belongs to the caller, and each accepted click reports a new sorted list.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { DAY_KEYS } from '@quorvel/core/schedules/describe-schedule.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useMemo } from 'react'

/**
 * 1 January 2023 was a Sunday, so adding the index of a day gives a date with that weekday: 3
 * leads to 4 January, a Wednesday.
 */
const SUNDAY = Date.UTC(2023, 0, 1)
const DAY_MS = 86_400_000

interface DaysOfWeekProps {
  /** The selected days in ascending order. Sunday is 0. */
  days: readonly number[]
  onChange: (days: number[]) => void
}

/** A toggle button for each day. The last selected one can't be deselected, because a schedule needs at least one day. */
export function DaysOfWeek({ days, onChange }: DaysOfWeekProps) {
  const { t } = useT('autopilots')
  const locale = useLocale()
  const names = useMemo(() => {
    // The dates are midnight in UTC. Formatted in a time zone west of it, each would show the
    // previous day's name.
    const format = new Intl.DateTimeFormat(locale, { weekday: 'short', timeZone: 'UTC' })
    return DAY_KEYS.map((_key, day) => format.format(SUNDAY + day * DAY_MS))
  }, [locale])
  const toggle = (day: number) => {
    // With days 1 and 3, clicking 3 leaves 1, and clicking 2 removes nothing, so 2 is added and
    // sorted to 1, 2, 3.
    const rest = days.filter((other) => other !== day)
    if (rest.length === 0) return
    onChange(rest.length < days.length ? rest : [...days, day].toSorted((one, other) => one - other))
  }
  return (
    <div role="group" aria-label={t(($) => $.schedule_editor.days_label)} className="grid grid-cols-7 gap-1">
      {DAY_KEYS.map((key, day) => {
        const isChosen = days.includes(day)
        return (
          <Button
            key={key}
            size="sm"
            variant={isChosen ? 'default' : 'outline'}
            aria-pressed={isChosen}
            aria-label={t(($) => $.schedule_editor.describe.days_long[key])}
            className="min-w-0 px-0"
            onClick={() => toggle(day)}
          >
            {names[day]}
          </Button>
        )
      })}
    </div>
  )
}
