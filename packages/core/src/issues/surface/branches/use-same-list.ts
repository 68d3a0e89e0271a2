import { useState } from 'react'
import { isSameList } from './fold-branch.ts'

/** Answers the list of last time when it is given one with the same items. */
export function useSameList<T>(): (next: readonly T[]) => readonly T[] {
  const [keep] = useState(() => {
    let held: readonly T[] = []
    return (next: readonly T[]) => (isSameList(held, next) ? held : (held = next))
  })
  return keep
}
