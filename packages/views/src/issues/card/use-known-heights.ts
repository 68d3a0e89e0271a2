import type { IssueViewStore } from '@quorvel/core/issues/stores/view-state.ts'
import { useViewStoreApi } from '../surface/context/view-store.tsx'

type Heights = Record<'board' | 'swimlane', Map<string, number>>

const pages = new WeakMap<IssueViewStore, Heights>()

/**
 * Returns the measured heights of a view's cards by issue id, or of its lanes by key. They are kept when the user leaves the page. The
 * saved scroll position, which is in pixels, then leads to the same cards again.
 */
export function useKnownHeights(view: keyof Heights): Map<string, number> {
  return heightsOf(useViewStoreApi())[view]
}

function heightsOf(page: IssueViewStore): Heights {
  const held = pages.get(page) ?? { board: new Map(), swimlane: new Map() }
  pages.set(page, held)
  return held
}
