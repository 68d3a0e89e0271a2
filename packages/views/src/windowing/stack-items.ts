/** Things of different heights that stand on top of each other. */
export interface StackItems {
  keys: readonly string[]
  /** Of those that have been drawn, in pixels. Whoever keeps it longer than the stack finds everything where it was. */
  heights: Map<string, number>
  /** Of the others. */
  estimate: (index: number) => number
}

/** Where each item begins, and last where they end. */
export function startsOf({ keys, heights, estimate }: StackItems): Float64Array {
  const starts = new Float64Array(keys.length + 1)
  for (let index = 0; index < keys.length; index += 1)
    starts[index + 1] = starts[index]! + (heights.get(keys[index]!) ?? estimate(index))
  return starts
}
