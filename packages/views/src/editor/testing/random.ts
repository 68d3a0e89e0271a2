/** Creates a seeded random number generator. */
export function createRandom(seed: number) {
  let state = seed
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // `>>> 0` makes the number unsigned, so the result is at least 0 and below 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  // Returns 0 to `limit - 1`, so `pick` stays within a filled list.
  const below = (limit: number) => Math.floor(next() * limit)
  return {
    below,
    chance: (share: number) => next() < share,
    pick: <Item>(items: readonly Item[]) => items[below(items.length)]!,
  }
}
