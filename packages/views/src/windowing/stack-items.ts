/** A vertical stack of items with different heights. */
export interface StackItems {
  keys: readonly string[]
  /** Measured heights in pixels. Keep this map outside the component to restore the same positions later. */
  heights: Map<string, number>
  /** The estimated height of unmeasured items. */
  estimate: (index: number) => number
}

/** The offset of each item, followed by the total height. */
export function startsOf({ keys, heights, estimate }: StackItems): Float64Array {
  const starts = new Float64Array(keys.length + 1)
  for (let index = 0; index < keys.length; index += 1)
    starts[index + 1] = starts[index]! + (heights.get(keys[index]!) ?? estimate(index))
  return starts
}
