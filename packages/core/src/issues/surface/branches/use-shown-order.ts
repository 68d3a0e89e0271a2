import { useMemo, useState } from 'react'
import { inShownOrder } from './shown-order.ts'

/**
 * Keeps the rows of an open list in the order in which they are shown. They are sorted anew when `choice` changes, for example the
 * chosen sort. Pass undefined while the rows are outdated or belong to the previous choice.
 */
export function useShownOrder<Row extends { id: string }>(sorted: readonly Row[], choice: unknown): readonly Row[] {
  const [keepOrder] = useState(createOrderKeeper<Row>)
  return useMemo(() => keepOrder(sorted, choice), [keepOrder, sorted, choice])
}

function createOrderKeeper<Row extends { id: string }>() {
  let shown: readonly Row[] = []
  let shownChoice: unknown
  return (sorted: readonly Row[], choice: unknown) => {
    const isNewChoice = choice !== undefined && choice !== shownChoice
    if (isNewChoice) shownChoice = choice
    shown = isNewChoice ? sorted : inShownOrder(shown, sorted)
    return shown
  }
}
