import { useState } from 'react'

/** Returns the current value while visible and otherwise the last visible one, so that hidden content doesn't re-render. */
export function useValueWhileVisible<Value>(value: Value, visible: boolean): Value {
  const [seen, setSeen] = useState({ value })
  if (!visible) return seen.value
  if (!Object.is(seen.value, value)) setSeen({ value })
  return value
}
