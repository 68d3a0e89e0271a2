import { mergeViewStatePersisted } from '../../issues/stores/stored-view-state.ts'
import { viewStorePersistOptions } from '../../issues/stores/issue-view-store.ts'
import {
  defaultViewState,
  type IssueViewState,
  type IssueViewStore,
  type IssueViewStoreState,
} from '../../issues/stores/view-state.ts'
import { viewStoreSlice } from '../../issues/stores/view-store-slice.ts'
import { defaultStorage, workspaceKey } from '../../platform/storage.ts'
import { getCurrentSlug } from '../../platform/workspace-identity.ts'
import { createWorkspaceStore } from '../../platform/workspace-store.ts'
import { migrateLegacySurfaceState } from './legacy-surface-state.ts'

/**
 * How each page of issues is set, by its surface key: the key of a scope, or "view:" and the id of a saved view. Each has a name of its
 * own in storage, so that windows which show different pages never overwrite each other's settings.
 */
const surfaceStores = new Map<string, IssueViewStore>()

const STORAGE_NAME = 'quorvel_issue_surface'
const nameOf = (surfaceKey: string) => `${STORAGE_NAME}:${surfaceKey}`

const storedKey = (surfaceKey: string): string | null => {
  const slug = getCurrentSlug()
  return slug === null ? null : workspaceKey(nameOf(surfaceKey), slug)
}

/** Created when the page is first shown, and kept as long as the window. */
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

/** On a project's own page its name need not stand on every card and row. */
function defaultsForSurface(surfaceKey: string): Partial<IssueViewState> {
  if (!surfaceKey.startsWith('project:')) return {}
  const { cardProperties, tableColumns } = defaultViewState()
  return {
    cardProperties: { ...cardProperties, project: false },
    tableColumns: tableColumns.filter(({ key }) => key !== 'project'),
  }
}

/** Opens a saved view as it was defined, the first time only: from then on it stays as the person leaves it. */
export function seedIssueSurfaceViewState(surfaceKey: string, definition: unknown): void {
  const key = storedKey(surfaceKey)
  if (key !== null && defaultStorage.getItem(key) !== null) return
  const store = getIssueSurfaceViewStore(surfaceKey)
  store.setState((state) => mergeViewStatePersisted(definition, { ...state, ...defaultViewState() }))
}

/** For a page that is gone with its project. */
export function clearIssueSurfaceViewState(surfaceKey: string): void {
  const key = storedKey(surfaceKey)
  if (key !== null) defaultStorage.removeItem(key)
}
