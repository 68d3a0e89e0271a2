import type { ScrollEntry } from '@quorvel/views/platform/scroll-restoration.tsx'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import type { StorageAdapter } from '@quorvel/core/types/client.ts'
import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { withActiveSessionVisit, withBrowsingHistoryTitle, withBrowsingVisit } from './browsing-history.ts'
import { withIssueAlias } from './issue-aliases.ts'
import { groupFrom, mergePersistedTabs } from './stored-tabs.ts'
import {
  buildCloseOtherTabsResult,
  closeInGroup,
  groupOf,
  makeSession,
  moveInGroup,
  openInGroup,
  seedGroup,
  showInGroup,
  togglePinInGroup,
  withActiveTab,
} from './tab-group.ts'
import { migrateTabs } from './tab-migrations.ts'
import { navigateTab, replaceTab, setHistoryIndex, withScrollEntries, withViewState } from './tab-session.ts'
import type { Tab, TabGroup, TabState } from './tab-types.ts'
import { findTabForUrl, isWithinPage, issueRouteSegment, sanitizeTabPath } from './tab-url-identity.ts'
import { createWindowTabStorage, type PersistedTabs } from './window-tab-storage.ts'

const TAB_STORE_KEY = 'quorvel_tabs'
const TAB_STORE_VERSION = 5

/** Actions ignore invalid ids and paths. */
export interface TabActions {
  /** Switches to a workspace. With `path`, shows it in the tab that already has it, or in a new one. */
  switchWorkspace(slug: string, path?: string): void
  /**
   * Opens a path next to the active tab and returns the tab's id. If a tab already shows it, that one is
   * activated, or only highlighted without `activate`.
   */
  openTab(path: string, title: string, options?: { activate?: boolean }): string
  /** Appends a tab in the background, even if another one shows the same path. Returns its id. */
  addTab(path: string, title: string): string
  closeTab(id: string): void
  closeOtherTabs(id: string): void
  closeTabsToRight(id: string): void
  setActiveTab(id: string): void
  updateTab(id: string, patch: Partial<Tab>): void
  /** Stores that this UUID and identifier belong to the issue in the tab's URL. */
  rememberIssueIdentity(id: string, uuid: string, identifier: string): void
  clearTabAttention(sequence: number): void
  /**
   * Like all moves of the active tab, asks first if the open page has unsaved text. With `replace` it doesn't: a page
   * then corrects its own address, or its record has gone.
   */
  navigateActiveSession(url: string, options?: { replace?: boolean }): void
  navigateSession(id: string, url: string, options?: { replace?: boolean }): void
  goBack(): void
  goForward(): void
  goToHistoryIndex(index: number): void
  commitScrollMemento(id: string, routeKey: string, entries: Record<string, ScrollEntry>): void
  commitViewState(id: string, routeKey: string, entryKey: string, value: unknown): void
  reloadActiveTab(): void
  closeActiveTab(): void
  /** Moves a tab of the active workspace by index. Pinned and unpinned tabs stay separate. */
  moveTab(from: number, to: number): void
  togglePin(id: string): void
  /** Removes the tabs of workspaces that the user no longer has. Which workspace is shown is chosen by `keepOwnWorkspace`. */
  validateWorkspaceSlugs(slugs: ReadonlySet<string>): void
  reset(): void
}

export type TabStore = TabState & TabActions

const initialState: TabState = { activeWorkspaceSlug: null, byWorkspace: {}, mountGeneration: 0, tabAttention: null }

interface TabLocation {
  slug: string
  group: TabGroup
  index: number
  tab: Tab
}

function locate(slug: string, group: TabGroup, id: string): TabLocation | undefined {
  const index = group.tabs.findIndex((tab) => tab.id === id)
  const tab = group.tabs[index]
  return tab && { slug, group, index, tab }
}

function findTabLocation(state: TabState, id: string): TabLocation | undefined {
  for (const [slug, group] of Object.entries(state.byWorkspace)) {
    const found = locate(slug, group, id)
    if (found) return found
  }
  return undefined
}

function activeLocation(state: TabState): TabLocation | undefined {
  const slug = state.activeWorkspaceSlug
  const group = groupOf(state, slug)
  return group && locate(slug!, group, group.activeTabId)
}

function validated(state: TabState, slugs: ReadonlySet<string>): Partial<TabState> | undefined {
  const groups = Object.entries(state.byWorkspace)
  const remaining = groups.filter(([slug]) => slugs.has(slug))
  const { activeWorkspaceSlug: active } = state
  const next = active !== null && slugs.has(active) ? active : null
  if (next === active && remaining.length === groups.length) return undefined
  return { activeWorkspaceSlug: next, byWorkspace: Object.fromEntries(remaining) }
}

/** Creates the tab store of a window. Tests create several on one storage. */
export function createTabStore(storage: StorageAdapter) {
  const windowStorage = createWindowTabStorage(storage, TAB_STORE_KEY, TAB_STORE_VERSION)

  return create<TabStore>()(
    persist<TabStore, [], [], PersistedTabs>(
      (set, get) => {
        // `set` writes to storage even if nothing has changed, so unchanged groups are skipped here.
        const put = (slug: string, group: TabGroup, more?: Partial<TabState>) => {
          const state = get()
          if (more || groupOf(state, slug) !== group)
            set({ byWorkspace: { ...state.byWorkspace, [slug]: group }, ...more })
        }
        const change = (location: TabLocation | undefined, next: (location: TabLocation) => TabGroup) => {
          if (location) put(location.slug, next(location))
        }
        const changeTab = (id: string, next: (location: TabLocation) => TabGroup) =>
          change(findTabLocation(get(), id), next)
        const changeActive = (next: (location: TabLocation) => TabGroup) => change(activeLocation(get()), next)
        /** Moves a tab to another URL. Asks first if the open page has text that would be discarded. */
        const leavePage = (
          location: TabLocation | undefined,
          url: string | undefined,
          next: (location: TabLocation) => TabGroup,
        ) => {
          if (!location || url === undefined) return
          const { id, url: left } = location.tab
          const move = () => changeTab(id, next)
          const staysOpen = id !== activeLocation(get())?.tab.id || isWithinPage(left, url)
          if (staysOpen || !askBeforeDiscarding(move)) move()
        }
        const navigate = (location: TabLocation | undefined, url: string, { replace = false } = {}) => {
          const accepted = location && sanitizeTabPath(url)
          if (accepted === undefined || accepted === location?.tab.url) return
          if (workspaceSlugForPath(accepted) !== location?.slug) return
          const next = ({ group, slug, tab }: TabLocation) => navigateTab(group, slug, tab, accepted, replace)
          if (replace) change(location, next)
          else leavePage(location, accepted, next)
        }
        const goToHistoryIndex = (index: number) => {
          const location = activeLocation(get())
          leavePage(location, location?.tab.history.stack[index], ({ group, slug, tab }) =>
            setHistoryIndex(group, slug, tab, index),
          )
        }
        const stepHistory = (step: number) => goToHistoryIndex((activeLocation(get())?.tab.history.index ?? 0) + step)

        return {
          ...initialState,

          switchWorkspace(slug, path) {
            if (!slug) return
            const state = get()
            const isActive = slug === state.activeWorkspaceSlug
            const ours = groupOf(state, slug)
            const newer = isActive ? undefined : windowStorage.storedGroupIfNewer(slug, ours)
            const held = groupFrom(newer, slug) ?? ours
            const accepted = path ? sanitizeTabPath(path) : undefined
            const group = held && accepted !== undefined ? showInGroup(held, slug, accepted) : held
            put(slug, group ?? seedGroup(slug, accepted), isActive ? undefined : { activeWorkspaceSlug: slug })
          },

          openTab(path, title, { activate = false } = {}) {
            const state = get()
            const [accepted, slug] = [sanitizeTabPath(path), state.activeWorkspaceSlug]
            const group = groupOf(state, slug)
            if (accepted === undefined || slug === null || !group) return ''
            const found = findTabForUrl(group, accepted)
            if (found && !activate) {
              set({ tabAttention: { tabId: found.id, sequence: (state.tabAttention?.sequence ?? 0) + 1 } })
              return found.id
            }
            if (found) {
              const shown = withActiveTab(withActiveSessionVisit(group, slug), found.id)
              put(slug, withBrowsingVisit(shown, slug, found.url, { title: found.title }))
              return found.id
            }
            const tab = makeSession(accepted, title)
            put(slug, openInGroup(group, slug, tab, 'after-active', activate))
            return tab.id
          },

          addTab(path, title) {
            const state = get()
            const [accepted, slug] = [sanitizeTabPath(path), state.activeWorkspaceSlug]
            const group = groupOf(state, slug)
            if (accepted === undefined || slug === null || !group) return ''
            const tab = makeSession(accepted, title)
            put(slug, openInGroup(group, slug, tab, 'last', false))
            return tab.id
          },

          closeTab: (id) => changeTab(id, ({ group, slug, index }) => closeInGroup(group, slug, index)),
          closeOtherTabs: (id) =>
            changeTab(id, ({ group, index }) => buildCloseOtherTabsResult(group, index, 'others')),
          closeTabsToRight: (id) =>
            changeTab(id, ({ group, index }) => buildCloseOtherTabsResult(group, index, 'right')),

          setActiveTab(id) {
            const location = findTabLocation(get(), id)
            if (!location) return
            const { slug, group } = location
            const isShown = slug === get().activeWorkspaceSlug
            put(slug, withActiveTab(group, id), isShown ? undefined : { activeWorkspaceSlug: slug })
          },

          updateTab: (id, patch) =>
            changeTab(id, ({ group, tab }) => {
              const patched = { ...tab, ...patch }
              const renamed = patched.title === tab.title ? group : replaceTab(group, patched)
              return withBrowsingHistoryTitle(renamed, tab.url, patched.title)
            }),

          rememberIssueIdentity: (id, uuid, identifier) =>
            changeTab(id, ({ group, tab }) => {
              const segment = issueRouteSegment(tab.url)?.toLowerCase()
              const isThisIssue = segment === uuid.toLowerCase() || segment === identifier.toLowerCase()
              return isThisIssue ? withIssueAlias(group, uuid, identifier) : group
            }),

          clearTabAttention(sequence) {
            if (get().tabAttention?.sequence === sequence) set({ tabAttention: null })
          },

          navigateActiveSession: (url, options) => navigate(activeLocation(get()), url, options),
          navigateSession: (id, url, options) => navigate(findTabLocation(get(), id), url, options),

          goBack: () => stepHistory(-1),
          goForward: () => stepHistory(1),
          goToHistoryIndex,

          commitScrollMemento: (id, routeKey, entries) =>
            changeTab(id, ({ group, tab }) => replaceTab(group, withScrollEntries(tab, routeKey, entries))),
          commitViewState: (id, routeKey, entryKey, value) =>
            changeTab(id, ({ group, tab }) => replaceTab(group, withViewState(tab, routeKey, entryKey, value))),

          reloadActiveTab() {
            if (activeLocation(get())) set({ mountGeneration: get().mountGeneration + 1 })
          },
          closeActiveTab: () => changeActive(({ group, slug, index }) => closeInGroup(group, slug, index)),
          moveTab: (from, to) => changeActive(({ group }) => moveInGroup(group, from, to)),
          togglePin: (id) => changeTab(id, ({ group, index }) => togglePinInGroup(group, index)),

          validateWorkspaceSlugs(slugs) {
            const next = validated(get(), slugs)
            if (next) set(next)
          },
          reset: () => set(initialState),
        }
      },
      {
        name: TAB_STORE_KEY,
        version: TAB_STORE_VERSION,
        storage: windowStorage.persistStorage,
        partialize: ({ activeWorkspaceSlug, byWorkspace }) => ({ activeWorkspaceSlug, byWorkspace }),
        migrate: (state, version) => migrateTabs(state, version) as PersistedTabs,
        merge: mergePersistedTabs,
        onRehydrateStorage: (initial) => (restored) => {
          windowStorage.setBaseline((restored ?? initial).byWorkspace)
        },
      },
    ),
  )
}

export const useTabStore = createTabStore(defaultStorage)

export const getActiveTab = (state: TabState): Tab | undefined => activeLocation(state)?.tab

const noEntries: string[] = []
const noTitles: Record<string, string> = {}
const activeGroup = (state: TabState) => groupOf(state, state.activeWorkspaceSlug)

export const useActiveGroup = (): TabGroup | undefined => useTabStore(activeGroup)
export const useActiveTabUrl = (): string | undefined => useTabStore((state) => getActiveTab(state)?.url)

/** Identifies the mounted page. A new `generation` remounts it. */
export const useActiveTabIdentity = () =>
  useTabStore(
    useShallow((state) => ({
      slug: state.activeWorkspaceSlug,
      tabId: getActiveTab(state)?.id,
      generation: state.mountGeneration,
    })),
  )

export const useActiveTabHistory = () =>
  useTabStore(
    useShallow((state) => {
      const { stack: historyEntries, index: historyIndex } = getActiveTab(state)?.history ?? {
        stack: noEntries,
        index: 0,
      }
      return { historyIndex, historyLength: historyEntries.length, historyEntries }
    }),
  )

export const useActiveBrowsingHistory = (): string[] =>
  useTabStore((state) => activeGroup(state)?.browsingHistory ?? noEntries)
export const useActiveBrowsingHistoryTitles = (): Record<string, string> =>
  useTabStore((state) => activeGroup(state)?.browsingHistoryTitles ?? noTitles)
