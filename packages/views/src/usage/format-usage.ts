import { compactNumber } from '@quorvel/ui/lib/compact-number.ts'
import { useLocale } from '@quorvel/core/lib/use-t.ts'
import type { TaskUsageSummary, TokenBuckets } from '@quorvel/core/usage/usage-cost.ts'
import { useMemo } from 'react'

/** Formats a number as "1.2K". It is the same in all languages, so that the columns are aligned. */
export function formatTokens(count: number): string {
  if (Math.abs(count) < 1000) return count.toLocaleString()
  const { value, unit } = compactNumber(Math.abs(count))
  return `${count < 0 ? '-' : ''}${Math.round(value * 10) / 10}${unit.upperSuffix}`
}

export const formatUsd = (dollars: number): string => `$${dollars.toFixed(dollars >= 100 ? 0 : 2)}`

export function formatCredits(credits: number): string {
  if (credits >= 1000) return formatTokens(credits)
  return credits >= 100 ? credits.toFixed(0) : String(Number(credits.toFixed(2)))
}

/** Shows dollars and credits separately, because there is no exchange rate between them. */
export function formatSpend(
  { cost, credits }: Pick<TaskUsageSummary, 'cost' | 'credits'>,
  creditsLabel: (credits: string, provider: string) => string,
): string {
  const dollars = cost > 0 || credits.size === 0 ? [formatUsd(cost)] : []
  return [...dollars, ...[...credits].map(([provider, used]) => creditsLabel(formatCredits(used), provider))].join(
    ' + ',
  )
}

/** False for runs that were billed in credits and reported no tokens. Their 0 doesn't mean that nothing was used. */
export const hasTokenFigure = ({ tokens, credits }: Pick<TaskUsageSummary, 'tokens' | 'credits'>): boolean =>
  tokens > 0 || credits.size === 0

/** Returns the share of input tokens that were read from the cache. Pass totals, because averaging shares would be wrong. */
export function cacheHitRate({ input, cacheRead, cacheWrite }: Omit<TokenBuckets, 'output'>): number | undefined {
  const total = input + cacheRead + cacheWrite
  return total > 0 ? cacheRead / total : undefined
}

/** Formats a fraction as a whole percentage. Shows 100% only if it is exactly 1. */
export function usePercent(): (fraction: number) => string {
  const locale = useLocale()
  return useMemo(() => {
    const format = new Intl.NumberFormat(locale, { style: 'percent', maximumFractionDigits: 0 })
    return (fraction) => format.format(fraction < 1 ? Math.min(fraction, 0.99) : fraction)
  }, [locale])
}
