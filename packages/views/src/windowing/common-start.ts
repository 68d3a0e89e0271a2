/** The length of the common prefix of two lists, compared by identity. Results for it can be reused when a long list grows. */
export function commonStart<Item>(one: readonly Item[], other: readonly Item[]): number {
  const most = Math.min(one.length, other.length)
  if (one === other) return most
  let count = 0
  while (count < most && one[count] === other[count]) count += 1
  return count
}

/** Like `map`, but reuses the previous results for the unchanged start of the list. */
export function mapGrowing<Item, Result>(map: (item: Item, index: number) => Result) {
  let held: { items: readonly Item[]; results: Result[] } = { items: [], results: [] }
  return (items: readonly Item[]): Result[] => {
    if (items === held.items) return held.results
    const kept = commonStart(held.items, items)
    const results = held.results.slice(0, kept).concat(items.slice(kept).map((item, index) => map(item, kept + index)))
    held = { items, results }
    return results
  }
}
