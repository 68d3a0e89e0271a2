import type { TokenBuckets } from '@quorvel/core/usage/usage-cost.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'

/** Colours for the largest shares, largest first. */
export const SERIES_SWATCHES = ['bg-chart-1', 'bg-chart-2', 'bg-chart-3', 'bg-chart-4', 'bg-chart-5', 'bg-chart-6']
export const OTHERS_SWATCH = 'bg-chart-others'
export const OTHERS_KEY = 'others'

/** Colour of a share by its rank. */
export const swatchFor = (index: number): string => SERIES_SWATCHES[index] ?? OTHERS_SWATCH

export interface CostPart {
  key: keyof TokenBuckets
  swatch: string
}

export const COST_PARTS: readonly CostPart[] = [
  { key: 'input', swatch: 'bg-chart-1' },
  { key: 'output', swatch: 'bg-chart-3' },
  { key: 'cacheRead', swatch: 'bg-chart-2' },
  { key: 'cacheWrite', swatch: 'bg-chart-5' },
]

const partKeys = { input: 'input', output: 'output', cacheRead: 'cache_read', cacheWrite: 'cache_write' }

/** Names a part of a run's cost. */
export function useCostPartLabel(): (key: CostPart['key']) => string {
  const { t } = useT('issues')
  return useCallback((key) => t(($) => $.runs_timeline[`cost_${partKeys[key]}`]), [t])
}

export const sumOf = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0)

/** Size of a segment in proportion to its bar. */
export const shareStyle = (value: number, total: number) => ({ flex: `0 1 ${(value / total) * 100}%` })
