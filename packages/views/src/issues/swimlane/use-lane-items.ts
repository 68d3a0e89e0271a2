import { useMemo } from 'react'
import type { StackItems } from '../../windowing/stack-items.ts'
import type { ColumnMap } from '../grouping/board-group.ts'
import { cellId } from './lanes/lane-ids.ts'
import type { SwimLane } from './lanes/swim-lane.ts'
import { BOARD_CARD_ESTIMATED_HEIGHT } from '../card/card-stack.tsx'
import { useKnownHeights } from '../card/use-known-heights.ts'

const HEADER_HEIGHT = 40
/** The height of a cell without its cards: its padding and the button to create an issue. */
const AROUND_CARDS = 40

/**
 * Returns the height of each lane for the virtual list. Lanes that haven't been rendered yet are estimated from the
 * cell with the most cards.
 */
export function useLaneItems(
  lanes: readonly SwimLane[],
  statuses: readonly string[],
  cells: ColumnMap,
  collapsed: readonly string[],
): StackItems {
  const heights = useKnownHeights('swimlane')
  return useMemo(() => {
    const estimates = lanes.map(({ key }) => {
      if (collapsed.includes(key)) return HEADER_HEIGHT
      const cards = Math.max(1, ...statuses.map((status) => cells[cellId(key, status)]?.length ?? 0))
      return HEADER_HEIGHT + AROUND_CARDS + cards * BOARD_CARD_ESTIMATED_HEIGHT
    })
    return { keys: lanes.map(({ key }) => key), heights, estimate: (index) => estimates[index]! }
  }, [lanes, statuses, cells, collapsed, heights])
}
