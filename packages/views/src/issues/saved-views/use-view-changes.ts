import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import {
  issueViewDefinitionFromState,
  issueViewSeedDefinition,
  modifiedFilterDimensions,
  stableStringify,
} from '@quorvel/core/issue-views/view-definition.ts'
import type { IssueViewState } from '@quorvel/core/issues/stores/view-state.ts'
import { useMemo } from 'react'
import { useViewStore } from '../surface/context/view-store.tsx'

const DISPLAY = 'display'

/**
 * Returns the changes as a string, so that a store selector can compare them and the header rerenders only when they
 * differ.
 */
function changesOf(view: IssueView, state: IssueViewState): string {
  const display = stableStringify(issueViewDefinitionFromState(state).display)
  const isDisplayChanged = display !== stableStringify(issueViewSeedDefinition(view).display)
  return JSON.stringify([...modifiedFilterDimensions(view, state), ...(isDisplayChanged ? [DISPLAY] : [])])
}

export interface ViewChanges {
  /** Keys of the filters that differ from what the view saves. */
  modifiedKeys: ReadonlySet<string>
  isChanged: boolean
}

/** Returns what has been changed on the page since the view was saved. */
export function useViewChanges(view: IssueView | null): ViewChanges {
  const changes = useViewStore((state) => (view ? changesOf(view, state) : '[]'))
  return useMemo(() => {
    const keys = JSON.parse(changes) as string[]
    return { modifiedKeys: new Set(keys.filter((key) => key !== DISPLAY)), isChanged: keys.length > 0 }
  }, [changes])
}
