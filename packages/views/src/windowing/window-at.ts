import { clamp } from '@quorvel/core/lib/clamp.ts'
import type { Range } from './use-windowed-range.ts'

/** The first item that ends below an offset. */
function itemAt(starts: Float64Array, offset: number): number {
  let [low, high] = [0, starts.length - 1]
  while (low < high) {
    const middle = (low + high) >> 1
    if (starts[middle + 1]! > offset) high = middle
    else low = middle + 1
  }
  return low
}

/**
 * Which items lie between two offsets, and as many more as wished on either side. `starts` tells where each item begins, and last where
 * they end.
 */
export function windowAt(starts: Float64Array, top: number, bottom: number, beyond: number): Range {
  const to = Math.min(starts.length - 1, itemAt(starts, bottom) + 1 + beyond)
  return [clamp(itemAt(starts, top) - beyond, 0, to), to]
}
