import type { IssueView } from '../../api/endpoints/views.ts'
import {
  issueViewDefinitionFromState,
  issueViewSeedDefinition,
  savedViewStartOf,
  stableStringify,
} from '../../issue-views/view-definition.ts'
import { mergeViewStatePersisted } from '../../issues/stores/stored-view-state.ts'
import { viewStorePersistOptions } from '../../issues/stores/issue-view-store.ts'
import {
  defaultViewState,
  type IssueViewState,
  type IssueViewStore,
  type IssueViewStoreState,
  type SavedViewStart,
} from '../../issues/stores/view-state.ts'
import { viewStoreSlice } from '../../issues/stores/view-store-slice.ts'
import { defaultStorage, workspaceKey } from '../../platform/storage.ts'
import { getCurrentSlug } from '../../platform/workspace-identity.ts'
import { createWorkspaceStore } from '../../platform/workspace-store.ts'
import { migrateLegacySurfaceState } from './legacy-surface-state.ts'

/**
 * View settings of each page of issues, by surface key: a scope's key, or "view:" and the id of a saved view. Each has
 * its own storage key, so that windows with different pages don't overwrite each other's settings.
 */
const surfaceStores = new Map<string, IssueViewStore>()

const STORAGE_NAME = 'quorvel_issue_surface'
const nameOf = (surfaceKey: string) => `${STORAGE_NAME}:${surfaceKey}`

const storedKey = (surfaceKey: string): string | null => {
  const slug = getCurrentSlug()
  return slug === null ? null : workspaceKey(nameOf(surfaceKey), slug)
}

/**
 * Returns the view settings for a page of issues. The store is created on first use and kept until the window closes.
 */
export function getIssueSurfaceViewStore(surfaceKey: string): IssueViewStore {
  const held = surfaceStores.get(surfaceKey)
  if (held) return held
  const store = createWorkspaceStore<IssueViewStoreState, Partial<IssueViewState>>(
    (...api) => ({ ...viewStoreSlice(...api), ...defaultsForSurface(surfaceKey) }),
    {
      ...viewStorePersistOptions(nameOf(surfaceKey)),
      version: 1,
      migrate: (stored) => migrateLegacySurfaceState(surfaceKey, stored),
    },
  )
  surfaceStores.set(surfaceKey, store)
  return store
}

/** A project's own page hides the project's name on cards and rows. */
function defaultsForSurface(surfaceKey: string): Partial<IssueViewState> {
  if (!surfaceKey.startsWith('project:')) return {}
  const { cardProperties, tableColumns } = defaultViewState()
  return {
    cardProperties: { ...cardProperties, project: false },
    tableColumns: tableColumns.filter(({ key }) => key !== 'project'),
  }
}

export const savedViewSurfaceKey = (viewId: string): string => `view:${viewId}`

/**
 * Gives the page of a saved view the view's current definition, so that everybody who has changed nothing sees the same.
 * Once the person has changed the page, it keeps their settings until they save or discard them.
 */
export function followSavedView(view: IssueView): void {
  const surfaceKey = savedViewSurfaceKey(view.id)
  const [key, store] = [storedKey(surfaceKey), getIssueSurfaceViewStore(surfaceKey)]
  const state = store.getState()
  const startedFrom = savedViewStartOf(view)
  if (key === null || defaultStorage.getItem(key) === null)
    store.setState({
      ...mergeViewStatePersisted({ ...view.query, ...view.display }, { ...state, ...defaultViewState() }),
      startedFrom,
    })
  else if (!state.startedFrom) store.setState({ startedFrom })
  else if (state.startedFrom.definition !== startedFrom.definition && !isChangedSince(state.startedFrom, state)) {
    const { query, display } = issueViewSeedDefinition(view)
    store.setState({ ...query, ...display, startedFrom })
  }
}

const isChangedSince = ({ definition }: SavedViewStart, state: IssueViewState) =>
  definition !== stableStringify(issueViewDefinitionFromState(state))

/**
 * The revision to expect when a page saves its settings to its view. If somebody has changed the view's definition since
 * the page started from it, the server then refuses the save instead of overwriting their change.
 */
export function expectedViewRevision(view: IssueView): number {
  const { startedFrom } = getIssueSurfaceViewStore(savedViewSurfaceKey(view.id)).getState()
  return startedFrom && startedFrom.definition !== savedViewStartOf(view).definition
    ? startedFrom.revision
    : view.revision
}

/**
 * Call it when a page has saved its settings to the view. Also call it without `saved` when the person was told of a
 * newer definition, so that they can overwrite it.
 */
export function restartFromView(viewId: string, saved: IssueView | undefined): void {
  getIssueSurfaceViewStore(savedViewSurfaceKey(viewId)).setState({
    startedFrom: saved ? savedViewStartOf(saved) : null,
  })
}

/** Discards the person's changes to the filters and display settings that the view defines, and any date range. */
export function resetToSavedView(view: IssueView): void {
  const { query, display } = issueViewSeedDefinition(view)
  getIssueSurfaceViewStore(savedViewSurfaceKey(view.id)).setState({
    ...query,
    ...display,
    dateFilter: null,
    startedFrom: savedViewStartOf(view),
  })
}

/** Deletes the stored view settings of a page, for example when its project was deleted. */
export function clearIssueSurfaceViewState(surfaceKey: string): void {
  const key = storedKey(surfaceKey)
  if (key !== null) defaultStorage.removeItem(key)
}
