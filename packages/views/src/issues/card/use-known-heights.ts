import type { IssueViewStore } from '@quorvel/core/issues/stores/view-state.ts'
import { useViewStoreApi } from '../surface/context/view-store.tsx'

type Heights = Record<'board' | 'swimlane', Map<string, number>>

const pages = new WeakMap<IssueViewStore, Heights>()

/**
 * Of cards by their issue's id, and of lanes by their key. Pages come back to their offsets in pixels: the same cards are there only when
 * those above are as high as they were.
 */
export function useKnownHeights(view: keyof Heights): Map<string, number> {
  return heightsOf(useViewStoreApi())[view]
}

function heightsOf(page: IssueViewStore): Heights {
  const held = pages.get(page) ?? { board: new Map(), swimlane: new Map() }
  pages.set(page, held)
  return held
}
