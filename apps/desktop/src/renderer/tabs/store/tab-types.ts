import type { ScrollEntry } from '@quorvel/views/platform/scroll-restoration.tsx'

/** What a tab's screens asked to keep, by `scrollMementoKey`. Entries of `view` stand in the order written. */
export interface TabMemento {
  scroll: Record<string, ScrollEntry>
  view: Record<string, unknown>
}

/** The tab's own way back and forth. `stack[index]` is the address that it shows. */
export interface TabSessionHistory {
  stack: string[]
  index: number
}

export interface Tab {
  id: string
  url: string
  /** Two tabs with the same key show the same thing. Follows from `url` and is never stored. */
  resourceKey: string
  /** The last known title; empty when the opener knew none. */
  title: string
  pinned: boolean
  history: TabSessionHistory
  memento: TabMemento
}

/** The tabs of one workspace; never without any. */
export interface TabGroup {
  /** Pinned ones first. */
  tabs: Tab[]
  activeTabId: string
  /** The other tabs that have been active, the one left last first. */
  recentTabIds: string[]
  /** Addresses visited in any tab, newest first, one for each browsing key. */
  browsingHistory: string[]
  /** By browsing key. */
  browsingHistoryTitles: Record<string, string>
  /** The identifiers of issues by their UUID, the oldest first. */
  issueAliases: Record<string, string>
}

export interface TabState {
  activeWorkspaceSlug: string | null
  byWorkspace: Record<string, TabGroup>
  /** Rises when the active tab's screens are to be mounted afresh. */
  mountGeneration: number
  /** Asks the tab bar to draw the eye to a tab that was asked for again. */
  tabAttention: { tabId: string; sequence: number } | null
}
