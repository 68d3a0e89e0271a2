import { useState } from 'react'

/** The value while it can be seen, and the last one that could be otherwise, so that nothing hidden is drawn again. */
export function useValueWhileVisible<Value>(value: Value, visible: boolean): Value {
  const [seen, setSeen] = useState({ value })
  if (!visible) return seen.value
  if (!Object.is(seen.value, value)) setSeen({ value })
  return value
}
