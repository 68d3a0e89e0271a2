import { useState } from 'react'

/**
 * Returns the cached value, or a new value that was passed to `showAhead` and isn't in the cache yet. Any change of the cached value ends
 * this.
 */
export function useShownAhead<Value>(cached: Value): [shown: Value, showAhead: (next: Value) => void] {
  const [ahead, setAhead] = useState<{ of: Value; next: Value } | null>(null)
  // If the request fails, the cache returns to the previous value. The new value must not be shown again then.
  if (ahead && ahead.of !== cached) setAhead(null)
  const showAhead = (next: Value) => setAhead({ of: cached, next })
  return [ahead?.of === cached ? ahead.next : cached, showAhead]
}

/** Moves an item to the position of another one. Returns null if one of them no longer exists. */
export function movedInto<Item extends { id: string }>(
  items: readonly Item[],
  id: string,
  over: string,
): Item[] | null {
  const [from, to] = [id, over].map((wanted) => items.findIndex((item) => item.id === wanted)) as [number, number]
  const moved = items[from]
  return !moved || to < 0 || from === to ? null : items.toSpliced(from, 1).toSpliced(to, 0, moved)
}
