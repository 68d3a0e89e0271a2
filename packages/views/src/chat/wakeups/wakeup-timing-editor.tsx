/*
 * Lets the user change the times of one wakeup and sends only what differs from the stored values.
 * The selected interval, preset and custom day are local state, from which each render derives a
 * single choice, then the plan for checks, and finally the request. That request is undefined if
 * nothing has changed or the custom time is invalid, and this disables saving. A custom time takes
 * precedence over a preset for as long as the picker is open.
 */
import { useRescheduleChatWakeup } from '@quorvel/core/chat/chat-mutations.ts'
import { formatSnoozeTime } from '@quorvel/core/inbox/format-snooze-time.ts'
import { clockTime } from '@quorvel/core/lib/two-digits.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { CalendarDays, TriangleAlert } from 'lucide-react'
import { useEffect, useId, useRef, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { DayTimePicker, type DayAndTime } from '../../inbox/components/day-time-picker.tsx'
import {
  checkTiming,
  deadlinePresets,
  inLabel,
  INTERVAL_PRESETS_S,
  intervalLabel,
  KEEP,
  pickedTime,
  reminderPresets,
  timingChange,
  WAKEUP_MAX_CHECKS,
  WAKEUP_MAX_REMINDER_MS,
  WAKEUP_MAX_WAIT_MS,
  type TimingChoice,
} from './wakeup-timing.ts'

const HOUR_MS = 3_600_000

interface WakeupTimingEditorProps {
  wakeup: ChatWakeup
  sessionId: string
  onClose: () => void
}

/** Edits when a reminder is due, or how often and how long the agent checks a condition. */
export function WakeupTimingEditor({ wakeup, sessionId, onClose }: WakeupTimingEditorProps) {
  const { t } = useT('chat')
  const { t: common } = useT('common')
  const locale = useLocale()
  const reschedule = useRescheduleChatWakeup()
  // Fixed when the editor opens. Presets are recognised as selected by comparing their exact
  // times, so a clock that moved on between renders would deselect them.
  const [now] = useState(Date.now)
  // Undefined means that the stored interval is kept.
  const [interval, setInterval] = useState<number>()
  const [preset, setPreset] = useState(KEEP)
  const [custom, setCustom] = useState<DayAndTime>()

  const isReminder = wakeup.kind === 'at'
  const longest = isReminder ? WAKEUP_MAX_REMINDER_MS : WAKEUP_MAX_WAIT_MS
  const picked = custom && pickedTime(custom.day, custom.time, now, longest)
  // Undefined only if the picker is open with an unusable time. It doesn't fall back to the
  // preset, which would save a time that the user isn't looking at.
  const choice: TimingChoice | undefined = custom
    ? picked === undefined
      ? undefined
      : { kind: 'at', at: picked }
    : preset
  // Checks are limited in number, so a short interval can pull the deadline forward. With 300
  // seconds, 100 checks end after 30,000 seconds, so a deadline in 20 hours moves to 8 hours and
  // 20 minutes from now.
  const plan = wakeup.kind === 'check' && choice ? checkTiming(wakeup, interval, choice, now) : undefined
  const isLimited = plan?.limited ?? false
  const timing =
    choice &&
    timingChange(wakeup, { interval, deadline: isReminder ? KEEP : choice, reminder: isReminder ? choice : KEEP }, now)
  const format = (time: number) => formatSnoozeTime(new Date(time), new Date(now), locale)

  const openCustom = () => {
    const current = Date.parse((isReminder ? wakeup.fire_at : wakeup.expires_at) ?? '')
    // A missing, invalid or past time fails this comparison, since NaN is never greater, and the
    // picker then starts one hour from now.
    const start = new Date(current > now ? current : now + HOUR_MS)
    setCustom({
      day: new Date(start.getFullYear(), start.getMonth(), start.getDate()),
      time: clockTime(start.getHours(), start.getMinutes()),
    })
  }
  const footer = useRef<HTMLDivElement>(null)
  const isPicking = custom !== undefined
  // Depends on whether the picker is open rather than on its value. Otherwise, each change of the
  // day or time could scroll the footer into view again.
  useEffect(() => {
    if (isPicking) footer.current?.scrollIntoView({ block: 'nearest' })
  }, [isPicking])

  const save = () => {
    // The picker can submit too, and the disabled button doesn't stop that, so the conditions are
    // checked here again.
    if (!timing || reschedule.isPending) return
    void reschedule
      // Not called if the editor has been closed in the meantime. Another wakeup's editor may be open then.
      .mutateAsync({ sessionId, wakeupId: wakeup.id, timing }, { onSuccess: onClose })
      .catch(() => toast.error(t(($) => $.wakeup.timing_failed)))
  }

  const current = wakeup.interval_seconds ?? undefined
  // An interval that isn't a preset is put in front, so that the stored value can still be shown
  // as selected. 600 seconds, for example, gives 600, 300, 900 and so on.
  const intervals =
    current !== undefined && !INTERVAL_PRESETS_S.includes(current)
      ? [current, ...INTERVAL_PRESETS_S]
      : INTERVAL_PRESETS_S
  return (
    <div className="mt-2 flex flex-col gap-3 pl-6">
      {wakeup.kind === 'check' && (
        <ChoiceLine label={t(($) => $.wakeup.timing_interval)}>
          {intervals.map((seconds) => (
            <Choice
              key={seconds}
              selected={(interval ?? current) === seconds}
              onClick={() => setInterval(seconds === current ? undefined : seconds)}
            >
              {intervalLabel(locale, seconds)}
            </Choice>
          ))}
        </ChoiceLine>
      )}
      <ChoiceLine label={isReminder ? t(($) => $.wakeup.timing_reminder) : t(($) => $.wakeup.timing_deadline)}>
        {!isReminder && !isLimited && (
          <Choice
            selected={!custom && preset.kind === 'keep'}
            onClick={() => {
              // The custom time has to be cleared as well, because it would override the preset.
              setCustom(undefined)
              setPreset(KEEP)
            }}
          >
            {t(($) => $.wakeup.timing_keep)}
          </Choice>
        )}
        {plan?.limited && (
          <TooltipHint side="bottom" label={t(($) => $.wakeup.timing_check_limit, { max: WAKEUP_MAX_CHECKS })}>
            <Button variant="outline" size="xs" aria-pressed className="text-warning [--fill:var(--warning-wash)]">
              <TriangleAlert size={14} />
              {format(plan.deadline)}
            </Button>
          </TooltipHint>
        )}
        {(isReminder ? reminderPresets : deadlinePresets)(now).map(({ at, inMs }) => (
          <Choice
            key={at}
            selected={!isLimited && !custom && preset.kind === 'at' && preset.at === at}
            onClick={() => {
              // Closes the picker, whose time would otherwise win over this preset.
              setCustom(undefined)
              setPreset({ kind: 'at', at })
            }}
          >
            {inMs === undefined ? format(at) : inLabel(locale, inMs)}
          </Choice>
        ))}
        <Choice selected={isPicking && !isLimited} onClick={openCustom}>
          <CalendarDays size={14} />
          {t(($) => $.wakeup.timing_custom)}
        </Choice>
      </ChoiceLine>
      {custom && (
        <DayTimePicker
          value={custom}
          onChange={setCustom}
          onSubmit={save}
          now={new Date(now)}
          lastDay={new Date(now + longest)}
        />
      )}
      <div ref={footer} className="flex justify-end gap-1.5 pb-1">
        <Button variant="ghost" size="xs" onClick={onClose}>
          {common(($) => $.cancel)}
        </Button>
        <Button size="xs" disabled={!timing} loading={reschedule.isPending} onClick={save}>
          {common(($) => $.save)}
        </Button>
      </div>
    </div>
  )
}

/**
 * Groups buttons under a visible label, which also names the group for assistive technology. The
 * generated id keeps several groups on a page apart.
 */
function ChoiceLine({ label, children }: { label: string; children: ReactNode }) {
  const id = useId()
  return (
    <div role="group" aria-labelledby={id}>
      <div id={id} className="mb-1 text-caption text-muted-foreground">
        {label}
      </div>
      <div className="flex flex-wrap gap-1">{children}</div>
    </div>
  )
}

const Choice = ({ selected, onClick, children }: { selected: boolean; onClick: () => void; children: ReactNode }) => (
  <Button variant={selected ? 'default' : 'outline'} size="xs" aria-pressed={selected} onClick={onClick}>
    {children}
  </Button>
)
