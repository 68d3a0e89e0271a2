import { useState } from 'react'
import { isSameList } from './fold-branch.ts'

/** Returns the previous list if the new one has the same items. */
export function useSameList<T>(): (next: readonly T[]) => readonly T[] {
  const [keep] = useState(() => {
    let held: readonly T[] = []
    return (next: readonly T[]) => (isSameList(held, next) ? held : (held = next))
  })
  return keep
}
