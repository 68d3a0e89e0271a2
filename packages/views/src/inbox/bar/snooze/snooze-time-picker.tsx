import { formatSnoozeTime } from '@quorvel/core/inbox/format-snooze-time.ts'
import { INBOX_SNOOZE_MORNING, inboxSnoozePickedTime, LAST_SNOOZE_DAY } from '@quorvel/core/inbox/filters/snooze.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { AlarmClock, ArrowLeft } from 'lucide-react'
import { useState, type KeyboardEvent } from 'react'
import { type DayAndTime, DayTimePicker } from '../../components/day-time-picker.tsx'

interface SnoozeTimePickerProps {
  now: Date
  onBack: () => void
  onSnooze: (until: Date) => void
}

const daysAfter = (date: Date, days: number) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + days)

/**
 * Stops key events, because the surrounding menu would handle keys that the calendar and the time field need. Escape still closes the menu.
 */
const keepKeys = (event: KeyboardEvent) => {
  if (event.key !== 'Escape') event.stopPropagation()
}

/** A calendar for choosing any time within the next year. It replaces the items of the menu. */
export default function SnoozeTimePicker({ now, onBack, onSnooze }: SnoozeTimePickerProps) {
  const { t } = useT('inbox')
  const locale = useLocale()
  const [value, setValue] = useState<DayAndTime>({ day: daysAfter(now, 1), time: INBOX_SNOOZE_MORNING })
  const until = inboxSnoozePickedTime(value.day, value.time, now)
  const snooze = () => until && onSnooze(until)
  return (
    <div role="presentation" onKeyDown={keepKeys} className="w-fit">
      <div className="flex items-center gap-1 px-1 pt-0.5">
        <Button size="icon-sm" variant="ghost" aria-label={t(($) => $.snooze.picker_back)} onClick={onBack}>
          <ArrowLeft />
        </Button>
        <span className="text-label">{t(($) => $.snooze.picker_title)}</span>
      </div>
      <DayTimePicker
        value={value}
        onChange={setValue}
        onSubmit={snooze}
        now={now}
        lastDay={daysAfter(now, LAST_SNOOZE_DAY)}
        timeLabel={t(($) => $.snooze.picker_time)}
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user opened it to choose a day
        autoFocus
      />
      <div className="p-2">
        <Button size="sm" className="w-full" disabled={!until} onClick={snooze}>
          <AlarmClock />
          {until
            ? t(($) => $.snooze.picker_submit, { time: formatSnoozeTime(until, now, locale) })
            : t(($) => $.snooze.custom_invalid)}
        </Button>
      </div>
    </div>
  )
}
