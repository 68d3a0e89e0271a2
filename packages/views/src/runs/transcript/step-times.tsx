import { parseTime } from '@quorvel/core/lib/time-of.ts'
import { twoDigits } from '@quorvel/core/lib/two-digits.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'

/** Formats a duration like "1.2s" or "1m 02s". Never uses hours, so that the values in a column are easy to compare. */
export function formatStepDuration(ms: number): string {
  if (ms <= 0) return '—'
  if (ms < 100) return '<0.1s'
  if (ms < 10_000) return `${(ms / 1000).toFixed(1)}s`
  const seconds = Math.round(ms / 1000)
  return ms < 60_000 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${twoDigits(seconds % 60)}s`
}

/** Time since the start of the run, like "+01:05". */
export function formatOffset(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000))
  const hours = Math.floor(seconds / 3600)
  const rest = `${twoDigits(Math.floor(seconds / 60) % 60)}:${twoDigits(seconds % 60)}`
  return hours > 0 ? `+${hours}:${rest}` : `+${rest}`
}

/** Formats when a step started, relative to the start of the run. Returns undefined if one of the times is unknown. */
export function offsetOf(startedAt: string | undefined, runStartMs: number | undefined): string | undefined {
  const start = parseTime(startedAt)
  return start === undefined || runStartMs === undefined ? undefined : formatOffset(start - runStartMs)
}

export const StepDuration = ({ ms, unknownLabel }: { ms: number; unknownLabel: string }) =>
  ms > 0 ? (
    <span>{formatStepDuration(ms)}</span>
  ) : (
    <span title={unknownLabel}>
      <span aria-hidden>{formatStepDuration(ms)}</span>
      <span className="sr-only">{unknownLabel}</span>
    </span>
  )

const durationClass = 'flex w-14 flex-none justify-end text-caption text-faint-foreground tabular-nums'

interface DurationCellProps {
  ms?: number | undefined
  /** Whether the call has no result yet. */
  pending?: boolean
}

export function DurationCell({ ms, pending = false }: DurationCellProps) {
  const { t } = useT('agents')
  if (pending) {
    const label = t(($) => $.transcript.step_running)
    return (
      <span title={label} className={durationClass}>
        <Spinner label={label} className="size-3.5" />
      </span>
    )
  }
  return (
    <span className={durationClass}>
      {ms !== undefined && <StepDuration ms={ms} unknownLabel={t(($) => $.transcript.step_duration_unknown)} />}
    </span>
  )
}

interface OffsetCellProps {
  startedAt?: string | undefined
  runStartMs?: number | undefined
  /** Width of the column in characters. */
  chars: number
}

export function OffsetCell({ startedAt, runStartMs, chars }: OffsetCellProps) {
  const locale = useLocale()
  const start = parseTime(startedAt)
  return (
    <span
      title={
        start === undefined
          ? undefined
          : new Date(start).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'medium' })
      }
      style={{ width: `${chars}ch` }}
      className="flex-none text-right text-caption text-faint-foreground tabular-nums"
    >
      {offsetOf(startedAt, runStartMs)}
    </span>
  )
}
