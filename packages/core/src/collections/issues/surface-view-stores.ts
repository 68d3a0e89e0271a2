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

/**
 * Initialises a saved view's settings from its definition. Has an effect only once: afterwards the person's own changes
 * are kept.
 */
export function seedIssueSurfaceViewState(surfaceKey: string, definition: unknown): void {
  const key = storedKey(surfaceKey)
  if (key !== null && defaultStorage.getItem(key) !== null) return
  const store = getIssueSurfaceViewStore(surfaceKey)
  store.setState((state) => mergeViewStatePersisted(definition, { ...state, ...defaultViewState() }))
}

/** Deletes the stored view settings of a page, for example when its project was deleted. */
export function clearIssueSurfaceViewState(surfaceKey: string): void {
  const key = storedKey(surfaceKey)
  if (key !== null) defaultStorage.removeItem(key)
}
