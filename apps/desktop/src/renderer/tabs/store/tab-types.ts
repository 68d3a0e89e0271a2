import type { ScrollEntry } from '@quorvel/views/platform/scroll-restoration.tsx'

/**
 * The state that a tab's pages keep between visits, by `scrollMementoKey`. The entries of `view` are in the order
 * in which they were written.
 */
export interface TabMemento {
  scroll: Record<string, ScrollEntry>
  view: Record<string, unknown>
}

/** The tab's own history. `stack[index]` is the current URL. */
export interface TabSessionHistory {
  stack: string[]
  index: number
}

export interface Tab {
  id: string
  url: string
  /** Tabs with the same key show the same page. Derived from `url` and not stored. */
  resourceKey: string
  /** The last known title; empty if the tab was opened without one. */
  title: string
  pinned: boolean
  history: TabSessionHistory
  memento: TabMemento
}

/** The tabs of one workspace. There is always at least one. */
export interface TabGroup {
  /** Pinned tabs come first. */
  tabs: Tab[]
  activeTabId: string
  /** Previously active tabs, most recent first. */
  recentTabIds: string[]
  /** The URLs visited in any tab, newest first, without duplicate browsing keys. */
  browsingHistory: string[]
  /** Titles by browsing key. */
  browsingHistoryTitles: Record<string, string>
  /** Issue identifiers by UUID, oldest first. */
  issueAliases: Record<string, string>
}

export interface TabState {
  activeWorkspaceSlug: string | null
  byWorkspace: Record<string, TabGroup>
  /** Increases when the active tab's page has to be remounted. */
  mountGeneration: number
  /** Makes the tab bar highlight a tab that was opened again. */
  tabAttention: { tabId: string; sequence: number } | null
}
