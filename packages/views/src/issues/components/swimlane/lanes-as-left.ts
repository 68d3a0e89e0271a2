import type { IssueViewStore } from '@quorvel/core/issues/stores/view-state.ts'
import type { SwimLane } from '../../utils/lanes/swim-lane.ts'

interface LanesAsLeft {
  /** In pixels, by the lane's key. */
  heights: Map<string, number>
  /** How many cards each cell has drawn, by its id. */
  drawnCounts: Map<string, number>
}

const pages = new WeakMap<IssueViewStore, LanesAsLeft>()

/** Pages come back to their offset in pixels. The same lanes are there only when those above are as high as they were. */
export function lanesAsLeft(page: IssueViewStore): LanesAsLeft {
  const held = pages.get(page) ?? { heights: new Map(), drawnCounts: new Map() }
  pages.set(page, held)
  return held
}

/** Of a lane that nobody has seen yet. */
export const LANE_ESTIMATED_HEIGHT = 240

/** Undefined on a page that is opened for the first time. */
export const heightsAsLeft = ({ heights }: LanesAsLeft, lanes: readonly SwimLane[]): number[] | undefined =>
  lanes.some(({ key }) => heights.has(key))
    ? lanes.map(({ key }) => heights.get(key) ?? LANE_ESTIMATED_HEIGHT)
    : undefined
