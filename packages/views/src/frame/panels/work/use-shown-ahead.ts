import { useState } from 'react'

/**
 * Returns the cached value, or a new value that was passed to `showAhead` and isn't in the cache yet. Any change of the
 * cached value ends this.
 */
export function useShownAhead<Value>(cached: Value): [shown: Value, showAhead: (next: Value) => void] {
  const [ahead, setAhead] = useState<{ of: Value; next: Value } | null>(null)
  // If the request fails, the cache returns to the previous value. The new value must not be shown again then.
  if (ahead && ahead.of !== cached) setAhead(null)
  const showAhead = (next: Value) => setAhead({ of: cached, next })
  return [ahead?.of === cached ? ahead.next : cached, showAhead]
}
