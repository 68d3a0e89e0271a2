import { askBeforeDiscarding, hasUnsavedText, registerText } from '@quorvel/ui/lib/typed-text.ts'
import { flushSync } from 'react-dom'
import { create } from 'zustand'
import { buildCloseOtherTabsResult, groupOf } from '../store/tab-group.ts'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import type { TabState } from '../store/tab-types.ts'
import { isTextFocused } from './scroll-restoration.ts'

/** With more tabs that have unsaved text, the person is asked about the one that was left first. */
const MAX_IN_BACKGROUND = 5

/**
 * A page that stays mounted, hidden, while another tab is open: one with unsaved text, or one in which somebody was
 * writing, so that the next letters go on in that text.
 */
interface KeptPage {
  tabId: string
  url: string
  /** The React key of its host. */
  host: string
  isUnsaved: boolean
}

/** The page of a tab that is open again stays in the list until the tab is left, because it still has its old host. */
export const useKeptPages = create<{ pages: readonly KeptPage[] }>(() => ({ pages: [] }))

const keptPages = () => useKeptPages.getState().pages
const tabsOf = (state: TabState) => groupOf(state, state.activeWorkspaceSlug)?.tabs ?? []
const tabsInBackground = () => {
  const active = getActiveTab(useTabStore.getState())?.id
  return keptPages().flatMap(({ tabId, isUnsaved }) => (isUnsaved && tabId !== active ? tabId : []))
}

/**
 * Keeps the page that is being left, if it has unsaved text or is being written in. Drops pages whose tab was closed, or
 * navigated in the background.
 */
export function updateKeptPages(state: TabState, left?: Omit<KeptPage, 'isUnsaved'>): void {
  const active = getActiveTab(state)?.id
  const pages = keptPages().filter(({ tabId }) => tabId !== left?.tabId)
  const before = keptPages().find(({ tabId }) => tabId === left?.tabId)
  if (left && left.tabId !== active) {
    const isUnsaved = hasUnsavedText()
    if (isUnsaved || isTextFocused()) pages.push({ ...left, host: before?.host ?? left.host, isUnsaved })
  }
  const saved = pages.filter(({ tabId, isUnsaved }) => !isUnsaved && tabId !== active)
  const next = pages.filter(
    (page) =>
      !saved.slice(0, -MAX_IN_BACKGROUND).includes(page) &&
      tabsOf(state).some(({ id, url }) => id === page.tabId && (id === active || url === page.url)),
  )
  if (next.length === 0 && keptPages().length === 0) return
  useKeptPages.setState({ pages: next })
  const [first, ...others] = tabsInBackground()
  if (!left || !active || first === undefined || others.length < MAX_IN_BACKGROUND) return
  setTimeout(() => {
    const goOn = () => useTabStore.getState().setActiveTab(active)
    if (!askAboutTabs([first], goOn)) goOn()
  })
}

/**
 * Asks before the unsaved text of these tabs is discarded, and shows each of them. Returns false if there is none.
 * Otherwise `proceed` runs if the person wants to discard it all.
 */
function askAboutTabs(tabIds: readonly string[], proceed: () => void): boolean {
  const active = getActiveTab(useTabStore.getState())?.id
  const inBackground = tabsInBackground()
  const [tabId, ...others] = tabIds.filter((id) => id === active || inBackground.includes(id))
  if (tabId === undefined) return false
  flushSync(() => useTabStore.getState().setActiveTab(tabId))
  const goOn = () => {
    if (!askAboutTabs(others, proceed)) proceed()
  }
  return askBeforeDiscarding(goOn, 'tab') || askAboutTabs(others, proceed)
}

/** Includes the pages in the background when the window closes, the workspace changes or the person signs out. */
export const guardKeptPages = (): (() => void) =>
  registerText({
    isInBackground: () => true,
    isChanged: () => tabsInBackground().length > 0,
    ask(proceed) {
      if (!askAboutTabs(tabsInBackground(), proceed)) proceed()
    },
  })

/** Closes tabs, as the action of the store does. Asks first if that would discard unsaved text. */
export function closeTabs(action: 'closeTab' | 'closeOtherTabs' | 'closeTabsToRight', id: string): void {
  const tabs = useTabStore.getState()
  const group = groupOf(tabs, tabs.activeWorkspaceSlug)
  const at = group?.tabs.findIndex((tab) => tab.id === id)
  if (!group || at === undefined) return
  const { tabs: left } = buildCloseOtherTabsResult(group, at, action === 'closeTabsToRight' ? 'right' : 'others')
  const closed = action === 'closeTab' ? [id] : group.tabs.flatMap((tab) => (left.includes(tab) ? [] : tab.id))
  if (!askAboutTabs(closed, () => tabs[action](id))) tabs[action](id)
}
