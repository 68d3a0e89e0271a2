/**
 * Returns a valid order of the items from a saved one. Unknown items are left out, and missing ones are inserted after
 * their predecessor in the default order.
 */
export function resolveOrder<Item>(saved: unknown, defaults: readonly Item[]): Item[] {
  if (!Array.isArray(saved)) return [...defaults]
  const known = defaults.filter((item) => saved.includes(item))
  const order = known.toSorted((one, other) => saved.indexOf(one) - saved.indexOf(other))
  for (const [index, item] of defaults.entries())
    if (!order.includes(item)) order.splice(index === 0 ? 0 : order.indexOf(defaults[index - 1]!) + 1, 0, item)
  return order
}

/**
 * Returns a copy of the list with one item moved to the position of another. Returns undefined if that changes nothing
 * or if the list lacks one of them.
 */
export function movedTo<Item>(
  items: readonly Item[],
  id: string,
  over: string,
  idOf: (item: Item) => unknown = (item) => item,
): Item[] | undefined {
  const from = items.findIndex((item) => idOf(item) === id)
  const to = items.findIndex((item) => idOf(item) === over)
  return from < 0 || to < 0 || from === to ? undefined : items.toSpliced(from, 1).toSpliced(to, 0, items[from]!)
}
