import { useMemo, useState } from 'react'
import type { Issue } from '../../../types/issue.ts'
import { inShownOrder } from './shown-order.ts'

/**
 * Keeps the rows of an open list in the order in which they are shown. They are sorted anew when `choice` changes, for example the
 * chosen sort. Pass undefined while the issues are outdated or belong to the previous choice.
 */
export function useShownOrder(sorted: readonly Issue[], choice: unknown): readonly Issue[] {
  const [keepOrder] = useState(createOrderKeeper)
  return useMemo(() => keepOrder(sorted, choice), [keepOrder, sorted, choice])
}

function createOrderKeeper() {
  let shown: readonly Issue[] = []
  let shownChoice: unknown
  return (sorted: readonly Issue[], choice: unknown) => {
    const isNewChoice = choice !== undefined && choice !== shownChoice
    if (isNewChoice) shownChoice = choice
    shown = isNewChoice ? sorted : inShownOrder(shown, sorted)
    return shown
  }
}
