/*
 * Edits one schedule through two views of the same value: controls for time, days and zone, and a
 * text box with the cron expression. The host owns the value; both views report a complete new
 * ScheduleConfig, and the editor itself keeps only the remembered choices and the unfinished text.
 * Text that the controls can't represent is stored in raw, which disables the time and days
 * controls. The expression also goes to a preview query, whose answer supplies the validity for
 * the host, the error or next start below the box, and the permission to adopt a typed time zone.
 */
import { subscribeToPresenceTick } from '@quorvel/core/agents/presence-tick.ts'
import type { CronPreview } from '@quorvel/core/api/endpoints/autopilots.ts'
import { cronPreviewOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { clockTime } from '@quorvel/core/lib/two-digits.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useDescribeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import {
  cronFields,
  extractTimezonePrefix,
  parseCron,
  type AtTime,
  type EveryTime,
  type ScheduleConfig,
  type ScheduleDays,
} from '@quorvel/core/schedules/schedule-config.ts'
import { timezoneOptions } from '@quorvel/core/schedules/time-zones.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput, InputGroupText } from '@quorvel/ui/components/input-group.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { TimeInput } from '@quorvel/ui/components/time-input.tsx'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useId, useMemo, useState, useSyncExternalStore, type ReactNode } from 'react'
import { DaysOfWeek } from './days-of-week.tsx'
import { EveryTimeControls } from './every-time-controls.tsx'
import { defaultEveryTime, type IntervalUnit } from './every-time.ts'
import { NumberField } from './number-field.tsx'
import { TimezonePicker } from './timezone-picker.tsx'
import { useFormatCountdown } from './use-format-countdown.ts'
import { isRefused, scheduleFields } from './use-schedule-submit-gate.ts'

interface ScheduleFieldProps {
  label: string
  /**
   * Disables the controls. Necessary if they can't represent the cron expression, because using them would replace it.
   */
  disabled?: boolean
  children: ReactNode
}

/**
 * A disabled fieldset also disables the native form controls inside it. The min-w-0 is needed
 * because browsers don't let a fieldset shrink below its content by default.
 */
export const ScheduleField = ({ label, disabled = false, children }: ScheduleFieldProps) => (
  <fieldset disabled={disabled} className="min-w-0 disabled:opacity-60">
    <legend className="mb-1.5 text-caption text-muted-foreground">{label}</legend>
    <div className="flex flex-col gap-2">{children}</div>
  </fieldset>
)

/** The last value of each kind of schedule, which is restored when the user switches back to it. */
interface Anchors {
  at: AtTime | null
  every: EveryTime | null
  /**
   * Kept per unit, because the limits differ: an interval of 45 is possible for minutes, but not
   * for hours.
   */
  interval: Partial<Record<IntervalUnit, number>>
  daysOfWeek: number[]
  dayOfMonth: number
}
/**
 * Used until the user has left a value of that kind: weekly starts with Monday to Friday, monthly
 * with day 1.
 */
const initialAnchors: Anchors = { at: null, every: null, interval: {}, daysOfWeek: [1, 2, 3, 4, 5], dayOfMonth: 1 }

/**
 * Replaces only the entries that match the config's kinds. For example, a repeat of every 2 hours
 * updates every and interval.hours, but not at or interval.minutes.
 */
function remember(anchors: Anchors, { time, days, raw }: ScheduleConfig): Anchors {
  // With raw set, the schedule is defined by the text, and time and days don't describe it.
  if (raw !== null) return anchors
  return {
    at: time.kind === 'at' ? time : anchors.at,
    every: time.kind === 'every' ? time : anchors.every,
    interval: time.kind === 'every' ? { ...anchors.interval, [time.unit]: time.interval } : anchors.interval,
    daysOfWeek: days.kind === 'weekly' ? days.daysOfWeek : anchors.daysOfWeek,
    dayOfMonth: days.kind === 'monthly' ? days.dayOfMonth : anchors.dayOfMonth,
  }
}

/** Applies the text of the cron field. Returns `value` unchanged if nothing has changed. */
function applyCronText(value: ScheduleConfig, typed: string): ScheduleConfig {
  const text = typed.trim()
  // Must return the same object here, because ScheduleEditor compares it with value to tell
  // whether there is anything to report. An emptied box thus falls back to the current expression.
  if (text === '' || text === cronFields(value)) return value
  // The server must validate the time zone before the controls can show it.
  if (extractTimezonePrefix(text)) return { ...value, raw: text }
  // If the controls can't represent the text, only raw changes, so they keep showing the last time
  // and days while disabled.
  const parsed = parseCron(text, value.timezone)
  return parsed.raw === null ? parsed : { ...value, raw: text }
}

/** Whether the text has all five fields. They can still be invalid. */
const isCompleteCron = (text: string) =>
  (extractTimezonePrefix(text.trim())?.rest ?? text).trim().split(/\s+/).length === 5

export interface ScheduleEditorProps {
  value: ScheduleConfig
  onChange: (value: ScheduleConfig) => void
  wsId: string
  /**
   * Called with false if the server has rejected the schedule, and with true after that problem is solved. See
   * `useScheduleSubmitGate`.
   */
  onValidityChange: (isValid: boolean) => void
  disabled?: boolean
}

/** Edits a schedule with controls or as a cron expression. */
export function ScheduleEditor({ value, onChange, wsId, onValidityChange, disabled = false }: ScheduleEditorProps) {
  const { t } = useT('autopilots')
  const [anchors, setAnchors] = useState(initialAnchors)
  const { time, days, timezone, raw } = value
  const isAdvanced = raw !== null
  const options = useMemo(() => timezoneOptions(timezone), [timezone])

  const fields = scheduleFields(value)
  const { data: preview } = useQuery(cronPreviewOptions(wsId, fields.cron_expression, fields.timezone ?? ''))
  // A blank expression also counts as invalid, whatever the preview says.
  const isValid = !isRefused(preview) && fields.cron_expression.trim() !== ''
  useEffect(() => onValidityChange(isValid), [isValid, onValidityChange])

  // A typed zone is adopted only once the server accepts it; until then the prefix stays in raw.
  // The disabled check keeps the effect below from changing a value that the user can't edit.
  const typedZone = preview?.valid && !disabled && raw !== null && extractTimezonePrefix(raw) !== null
  useEffect(() => {
    // After "TZ=Europe/Berlin 5 8 * * *" is accepted, the zone moves to timezone and the box shows
    // "5 8 * * *". As raw then has no prefix, the effect doesn't report again.
    if (typedZone) onChange(parseCron(raw, timezone))
  }, [typedZone, raw, timezone, onChange])

  const set = (next: Partial<ScheduleConfig>) => {
    // Remembers the outgoing value before the host replaces it; switching from weekly to monthly
    // and back restores the chosen days this way.
    setAnchors(remember(anchors, value))
    onChange({ ...value, ...next })
  }
  const setTimeKind = (kind: 'at' | 'every') => {
    if (kind === 'every') return set({ time: defaultEveryTime(time, anchors.every) })
    // Without an earlier single time, the minute of the repeat is carried over: one at minute 30
    // becomes 09:30.
    const minute = time.kind === 'every' ? time.minute : 0
    return set({ time: anchors.at ?? { kind: 'at', time: clockTime(9, minute) } })
  }
  const setDaysKind = (kind: ScheduleDays['kind']) => {
    if (kind === 'weekly') return set({ days: { kind, daysOfWeek: anchors.daysOfWeek } })
    return set({ days: kind === 'monthly' ? { kind, dayOfMonth: anchors.dayOfMonth } : { kind } })
  }
  // True only after the user chose monthly here. An editor that opens with a monthly schedule must
  // not take the focus.
  const [hasPickedMonthly, setPickedMonthly] = useState(false)

  return (
    <div className="@container/schedule flex flex-col gap-4">
      <ScheduleField label={t(($) => $.schedule_editor.time_label)} disabled={isAdvanced || disabled}>
        <SegmentedToggle
          label={t(($) => $.schedule_editor.time_label)}
          value={time.kind}
          options={[
            ['at', t(($) => $.schedule_editor.time_kinds.at)],
            ['every', t(($) => $.schedule_editor.time_kinds.every)],
          ]}
          onChange={setTimeKind}
        />
        {time.kind === 'at' ? (
          <TimeInput
            value={time.time}
            className="w-fit"
            onChange={(text) => set({ time: { kind: 'at', time: text } })}
          />
        ) : (
          <EveryTimeControls time={time} intervalAnchor={anchors.interval} onSet={(next) => set({ time: next })} />
        )}
      </ScheduleField>

      <ScheduleField label={t(($) => $.schedule_editor.days_label)} disabled={isAdvanced || disabled}>
        <SegmentedToggle
          label={t(($) => $.schedule_editor.days_label)}
          value={days.kind}
          options={[
            ['every', t(($) => $.schedule_editor.day_kinds.every)],
            ['weekly', t(($) => $.schedule_editor.day_kinds.weekly)],
            ['monthly', t(($) => $.schedule_editor.day_kinds.monthly)],
          ]}
          onChange={(kind) => {
            setPickedMonthly(kind === 'monthly')
            setDaysKind(kind)
          }}
        />
        {days.kind === 'weekly' && (
          <DaysOfWeek days={days.daysOfWeek} onChange={(daysOfWeek) => set({ days: { kind: 'weekly', daysOfWeek } })} />
        )}
        {days.kind === 'monthly' && (
          <InputGroup className="w-fit">
            <InputGroupAddon>
              <InputGroupText>{t(($) => $.schedule_editor.day_of_month)}</InputGroupText>
            </InputGroupAddon>
            <NumberField
              component={InputGroupInput}
              className="w-14 tabular-nums"
              value={days.dayOfMonth}
              min={1}
              max={31}
              // oxlint-disable-next-line jsx-a11y/no-autofocus -- after choosing "monthly", the user has to enter the day
              autoFocus={hasPickedMonthly}
              ariaLabel={t(($) => $.schedule_editor.day_of_month)}
              onCommit={(dayOfMonth) => set({ days: { kind: 'monthly', dayOfMonth } })}
            />
          </InputGroup>
        )}
      </ScheduleField>

      <ScheduleField label={t(($) => $.schedule_editor.timezone_label)} disabled={disabled}>
        <TimezonePicker
          value={timezone}
          options={options}
          disabled={disabled}
          className="w-full"
          ariaLabel={t(($) => $.schedule_editor.timezone_label)}
          onChange={(zone) => set({ timezone: zone })}
        />
      </ScheduleField>

      <CronBox value={value} disabled={disabled} preview={preview} onApply={(next) => next !== value && set(next)} />
    </div>
  )
}

interface CronBoxProps {
  value: ScheduleConfig
  disabled: boolean
  preview: CronPreview | undefined
  onApply: (value: ScheduleConfig) => void
}

/**
 * Shows the expression of value until the user types. From then on the draft is shown, so that an
 * applied change doesn't rewrite the text under the cursor.
 */
function CronBox({ value, disabled, preview, onApply }: CronBoxProps) {
  const { t } = useT('autopilots')
  const statusId = useId()
  // Null while nothing is being typed. isApplied says whether this very text has already gone to
  // onApply.
  const [draft, setDraft] = useState<{ text: string; isApplied: boolean } | null>(null)
  const hasError = isRefused(preview)
  // A complete expression is applied while typing, so that the host's save button already works when the user reaches it.
  const type = (text: string) => {
    // "0 9 * *" has four fields and waits, while "0 9 * * 1" is applied at once, although the user
    // may go on to "1-5".
    const isApplied = isCompleteCron(text)
    setDraft({ text, isApplied })
    if (isApplied) onApply(applyCronText(value, text))
  }
  // Ends the typing on Enter or blur. An incomplete text is applied only now, and because the
  // draft is cleared, a blur after Enter finds nothing left to apply.
  const leave = () => {
    setDraft(null)
    if (draft && !draft.isApplied) onApply(applyCronText(value, draft.text))
  }
  return (
    <ScheduleField label={t(($) => $.schedule_editor.cron_label)} disabled={disabled}>
      <InputGroup className="font-mono">
        {value.timezone && (
          <InputGroupAddon className="max-w-1/2 min-w-0 border-r pr-2">
            <span className="truncate">TZ={value.timezone}</span>
          </InputGroupAddon>
        )}
        <InputGroupInput
          value={draft?.text ?? cronFields(value)}
          spellCheck={false}
          autoComplete="off"
          aria-label={t(($) => $.schedule_editor.cron_label)}
          aria-invalid={hasError || undefined}
          aria-describedby={statusId}
          onChange={({ currentTarget }) => type(currentTarget.value)}
          onBlur={leave}
          onKeyDown={(event) => {
            // Enter during IME input confirms the composed characters and must not end the typing.
            if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
            // Keeps Enter from submitting a form around the editor.
            event.preventDefault()
            leave()
          }}
        />
      </InputGroup>
      <div id={statusId} className="flex min-h-9 flex-col gap-0.5 text-caption text-muted-foreground">
        {value.raw !== null && value.raw !== '' && <p>{t(($) => $.schedule_editor.advanced_notice)}</p>}
        {hasError ? <PreviewError error={preview?.error} /> : <ScheduleOutlook config={value} preview={preview} />}
      </div>
    </ScheduleField>
  )
}

/**
 * Translates the one code it knows and shows any other server text as it is; a missing or empty
 * error gets the general message.
 */
function PreviewError({ error }: { error: string | null | undefined }) {
  const { t } = useT('autopilots')
  return (
    <FieldError>
      {error === 'invalid_timezone'
        ? t(($) => $.schedule_editor.invalid_timezone)
        : error || t(($) => $.schedule_editor.invalid)}
    </FieldError>
  )
}

const MINUTE_MS = 60_000
/**
 * Rounded down to the minute, so that repeated reads return the same number. useSyncExternalStore
 * compares snapshots, and one that changed with each millisecond would cause needless renders or
 * even an endless loop.
 */
const currentMinute = () => Math.floor(Date.now() / MINUTE_MS) * MINUTE_MS

/** Describes the schedule and shows its next start. */
function ScheduleOutlook({ config, preview }: { config: ScheduleConfig; preview: CronPreview | undefined }) {
  const { t } = useT('autopilots')
  const locale = useLocale()
  const describe = useDescribeSchedule()
  const formatCountdown = useFormatCountdown()
  // Reads the clock again on each tick, so the countdown moves on without a new preview.
  const now = useSyncExternalStore(subscribeToPresenceTick, currentMinute)
  // Undefined both without a valid preview and when a valid schedule has no further start; the
  // last paragraph below appears only in the second case.
  const next = preview?.valid ? preview.next_runs[0] : undefined
  const words = describe(config)
  return (
    <>
      {words && <p>{words}</p>}
      {next && (
        <p className="tabular-nums">
          {t(($) => $.schedule_editor.next_run, {
            date: formatInTimeZone(next, config.timezone, locale),
            countdown: formatCountdown(Date.parse(next), now),
          })}
        </p>
      )}
      {preview?.valid && !next && <p>{t(($) => $.schedule_editor.never_runs)}</p>}
    </>
  )
}
