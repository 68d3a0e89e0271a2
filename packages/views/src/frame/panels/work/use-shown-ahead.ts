import { useState } from 'react'

/** Shows a value before its write reaches the cache, until the cached one changes for any reason. */
export function useShownAhead<Value>(cached: Value): [shown: Value, showAhead: (next: Value) => void] {
  const [ahead, setAhead] = useState<{ of: Value; next: Value } | null>(null)
  // A refused write brings the former value back, which must not find the new one here.
  if (ahead && ahead.of !== cached) setAhead(null)
  const showAhead = (next: Value) => setAhead({ of: cached, next })
  return [ahead?.of === cached ? ahead.next : cached, showAhead]
}

/** The list with one entry moved to the place of another, or null if one of them is gone. */
export function movedInto<Item extends { id: string }>(
  items: readonly Item[],
  id: string,
  over: string,
): Item[] | null {
  const [from, to] = [id, over].map((wanted) => items.findIndex((item) => item.id === wanted)) as [number, number]
  const moved = items[from]
  return !moved || to < 0 || from === to ? null : items.toSpliced(from, 1).toSpliced(to, 0, moved)
}
