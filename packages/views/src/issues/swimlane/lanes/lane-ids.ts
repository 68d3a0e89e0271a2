import type { SwimlaneGrouping } from '@quorvel/core/issues/stores/view-state.ts'

// Ids of lanes and cells for drag and drop. Different prefixes ensure that they can't be confused with each other or
// with the ids of cards.

const LANE = 'lane:'
const CELL = 'cell:'

export const laneIdFor = (grouping: SwimlaneGrouping, rawId: string) => `${LANE}${grouping}:${rawId}`

/** Returns null if the id doesn't belong to a lane. */
export function parseLaneId(id: string): { rawId: string } | null {
  if (!id.startsWith(LANE)) return null
  return { rawId: id.slice(id.indexOf(':', LANE.length) + 1) }
}

/**
 * Returns the id of the cell for a lane and a status. For the cards in it, a cell is the same as a column of a board.
 */
export const cellId = (laneKey: string, status: string) => `${CELL}${status}:${laneKey}`

/** Returns null if the id doesn't belong to a cell. */
export function parseCellId(id: string): { laneKey: string; status: string } | null {
  if (!id.startsWith(CELL)) return null
  const end = id.indexOf(':', CELL.length)
  return { status: id.slice(CELL.length, end), laneKey: id.slice(end + 1) }
}
