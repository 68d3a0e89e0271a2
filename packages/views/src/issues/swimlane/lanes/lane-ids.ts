import type { SwimlaneGrouping } from '@quorvel/core/issues/stores/view-state.ts'

// What lanes, cells and cards are called while one of them is dragged. No id of one kind can be taken for one of another.

const LANE = 'lane:'
const CELL = 'cell:'

export const laneIdFor = (grouping: SwimlaneGrouping, rawId: string) => `${LANE}${grouping}:${rawId}`

/** Null for what is no lane. */
export function parseLaneId(id: string): { rawId: string } | null {
  if (!id.startsWith(LANE)) return null
  return { rawId: id.slice(id.indexOf(':', LANE.length) + 1) }
}

/** The cell of one lane and one status: a column like any other for the cards in it. */
export const cellId = (laneKey: string, status: string) => `${CELL}${status}:${laneKey}`

/** Null for what is no cell. */
export function parseCellId(id: string): { laneKey: string; status: string } | null {
  if (!id.startsWith(CELL)) return null
  const end = id.indexOf(':', CELL.length)
  return { status: id.slice(CELL.length, end), laneKey: id.slice(end + 1) }
}
