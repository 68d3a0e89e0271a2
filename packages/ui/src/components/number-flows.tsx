/*
 * Formats amounts, counts, percentages and durations as animated digits. Most variants compute a
 * display value, a format and a spoken text, then hand them to `Flow`, which exposes the figure as
 * one labelled image. Durations take another path: a finished label is split into figures, each
 * animated on its own, while the whole label stays available to screen readers.
 */
import NumberFlow, { NumberFlowGroup, type NumberFlowProps } from '@number-flow/react'
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { compactNumber } from '../lib/compact-number.ts'
import { formatDuration } from '../lib/format-duration.ts'

/** Animated numbers. They are rendered as single digits, so each also has an accessible text. */
type Figure = Omit<NumberFlowProps, 'value' | 'format' | 'prefix' | 'suffix'> & { value: number }

const Flow = ({ className, ...props }: NumberFlowProps) => (
  <NumberFlow role="img" className={cn('tabular-nums', className)} {...props} />
)

export interface CurrencyNumberFlowProps extends Figure {
  prefix?: string
  /** Amounts of at least this value are shown without cents. */
  fractionThreshold?: number
}

export function CurrencyNumberFlow({
  value,
  prefix = '$',
  fractionThreshold = 100,
  locales,
  ...props
}: CurrencyNumberFlowProps) {
  // The unrounded absolute value decides: -150 has no cents, while 99.999 is still below 100 and
  // becomes 100.00.
  const digits = Math.abs(value) < fractionThreshold ? 2 : 0
  const format = { minimumFractionDigits: digits, maximumFractionDigits: digits, useGrouping: false }
  // Uses the same format object as the animation, so the spoken and the visible digits agree.
  const spoken = prefix + new Intl.NumberFormat(locales, format).format(value)
  return <Flow aria-label={spoken} {...{ value, prefix, locales, format }} {...props} />
}

export interface CompactNumberFlowProps extends Figure {
  suffixCase?: 'upper' | 'lower'
}

export function CompactNumberFlow({ value, suffixCase = 'upper', locales, ...props }: CompactNumberFlowProps) {
  // The value is scaled to its unit before formatting: 1320 with a lower-case suffix and French
  // locale reads 1,3k.
  const { value: shown, unit, format } = compactNumber(value)
  const suffix = suffixCase === 'upper' ? unit.upperSuffix : unit.lowerSuffix
  const spoken = new Intl.NumberFormat(locales, format).format(shown) + suffix
  return <Flow aria-label={spoken} value={shown} {...{ suffix, locales, format }} {...props} />
}

export interface CappedNumberFlowProps extends Figure {
  max?: number
}

/**
 * The label keeps the real count while the display is capped: 120 shows 99+ but is spoken as 120.
 * Exactly 99 gets no plus sign.
 */
export const CappedNumberFlow = ({ value, max = 99, ...props }: CappedNumberFlowProps) => (
  <Flow
    aria-label={String(value)}
    value={clamp(value, 0, max)}
    suffix={value > max ? '+' : ''}
    format={{ maximumFractionDigits: 0, useGrouping: false }}
    {...props}
  />
)

/**
 * Expects a value that is already in percent, so 42 means 42%, not 0.42.
 */
export const PercentNumberFlow = ({ value, ...props }: Figure) => (
  <Flow aria-label={`${value}%`} value={value} suffix="%" format={{ maximumFractionDigits: 0 }} {...props} />
)

export interface DurationNumberFlowProps {
  seconds: number
  lessThanMinuteLabel: string
  locales?: Intl.LocalesArgument
}

export function DurationNumberFlow({ seconds, lessThanMinuteLabel, locales }: DurationNumberFlowProps) {
  const label = formatDuration(seconds, lessThanMinuteLabel)
  // Splits "2m 5s" into 2 with m and 5 with s. Only digits directly followed by letters survive in
  // the animated part, so `lessThanMinuteLabel` must not contain such a pair, or the rest of its
  // text would disappear from view.
  const parts = [...label.matchAll(/(\d+)([a-z]+)/gi)]
  if (parts.length === 0) return label
  // The unit is the key, so a figure keeps its element and animates on when another unit appears
  // or disappears beside it.
  return (
    <>
      <span className="sr-only">{label}</span>
      <NumberFlowGroup>
        <span aria-hidden className="inline-flex gap-[0.3em]">
          {parts.map(([, figure, unit]) => (
            <NumberFlow
              key={unit}
              value={Number(figure)}
              suffix={unit}
              locales={locales}
              format={{ maximumFractionDigits: 0 }}
              className="tabular-nums"
            />
          ))}
        </span>
      </NumberFlowGroup>
    </>
  )
}
