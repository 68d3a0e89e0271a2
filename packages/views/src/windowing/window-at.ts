import { clamp } from '@quorvel/core/lib/clamp.ts'
import type { Range } from './use-windowed-range.ts'

/** The index of the first item whose end lies below an offset. */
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
 * The range of items between two offsets, extended on both sides. `starts` holds the offset of each item, followed by the total height.
 */
export function windowAt(starts: Float64Array, top: number, bottom: number, beyond: number): Range {
  const to = Math.min(starts.length - 1, itemAt(starts, bottom) + 1 + beyond)
  return [clamp(itemAt(starts, top) - beyond, 0, to), to]
}
