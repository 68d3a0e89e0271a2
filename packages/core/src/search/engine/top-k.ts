/** Collects the smallest items in order, without sorting all of them. */
export class TopK<Item> {
  readonly #capacity: number
  readonly #compare: (one: Item, other: Item) => number
  /**
   * Stays sorted between calls, so its last item is the largest one kept.
   */
  readonly #kept: Item[] = []

  constructor(capacity: number, compare: (one: Item, other: Item) => number) {
    this.#capacity = capacity
    this.#compare = compare
  }

  offer(item: Item): void {
    const kept = this.#kept
    const last = kept.at(-1)
    // When full, an item equal to the last one is dropped too, so the earlier one wins.
    if (kept.length >= this.#capacity && (last === undefined || this.#compare(item, last) >= 0)) return
    let [from, to] = [0, kept.length]
    while (from < to) {
      // Ends behind equal items: offering 3 to [1, 3, 5] inserts it at index 2.
      const middle = (from + to) >> 1
      if (this.#compare(kept[middle]!, item) > 0) to = middle
      else from = middle + 1
    }
    kept.splice(from, 0, item)
    if (kept.length > this.#capacity) kept.pop()
  }

  sorted(): readonly Item[] {
    return this.#kept
  }
}
