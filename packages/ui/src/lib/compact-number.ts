export interface CompactUnit {
  divisor: number
  upperSuffix: string
  lowerSuffix: string
}

export const COMPACT_UNITS: readonly [CompactUnit, ...CompactUnit[]] = [
  { divisor: 1, upperSuffix: '', lowerSuffix: '' },
  { divisor: 1e3, upperSuffix: 'K', lowerSuffix: 'k' },
  { divisor: 1e6, upperSuffix: 'M', lowerSuffix: 'm' },
  { divisor: 1e9, upperSuffix: 'B', lowerSuffix: 'b' },
  { divisor: 1e12, upperSuffix: 'T', lowerSuffix: 't' },
]

const toOneDecimal = (value: number) => Math.round(value * 10) / 10

/**
 * Shortens a number with a unit and at most one decimal. Rounding never results in 1000 of a unit: it becomes 1 of the
 * next.
 */
export function compactNumber(value: number) {
  let index = Math.max(
    0,
    COMPACT_UNITS.findLastIndex(({ divisor }) => divisor <= Math.abs(value)),
  )
  const inUnit = () => value / COMPACT_UNITS[index]!.divisor
  if (Math.abs(toOneDecimal(inUnit())) >= 1000 && index < COMPACT_UNITS.length - 1) index += 1
  const unit = COMPACT_UNITS[index]!
  const digits = unit.divisor > 1 && !Number.isInteger(toOneDecimal(inUnit())) ? 1 : 0
  return {
    value: inUnit(),
    unit,
    format: { minimumFractionDigits: digits, maximumFractionDigits: digits, useGrouping: unit.divisor === 1 },
  }
}
