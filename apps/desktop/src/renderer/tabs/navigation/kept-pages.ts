import { topmostDialog } from '@quorvel/ui/lib/dialog-keys.ts'
import { askBeforeDiscarding, hasUnsavedText, registerText } from '@quorvel/ui/lib/typed-text.ts'
import { flushSync } from 'react-dom'
import { create } from 'zustand'
import { buildCloseOtherTabsResult, groupOf } from '../store/tab-group.ts'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import type { TabState } from '../store/tab-types.ts'
import { isTextFocused } from './scroll-restoration.ts'

/** The number of pages that may stay mounted without unsaved text. Each of them uses memory. */
const MAX_SAVED = 10

/** A page that stays mounted, hidden, while another tab is open. */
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
const tabsInBackground = () => {
  const active = getActiveTab(useTabStore.getState())?.id
  return keptPages().flatMap(({ tabId, isUnsaved }) => (isUnsaved && tabId !== active ? tabId : []))
}

/**
 * Keeps the page that is being left if something in it would be lost or interrupted: unsaved text, an open dialog, or a
 * text in which somebody is writing. Drops pages whose tab was closed, or navigated in the background.
 */
export function updateKeptPages(state: TabState, left?: Omit<KeptPage, 'isUnsaved'>): void {
  const active = getActiveTab(state)?.id
  const before = keptPages()
  const pages = before.filter(({ tabId }) => tabId !== left?.tabId)
  if (left && left.tabId !== active) {
    const isUnsaved = hasUnsavedText()
    const { host } = before.find(({ tabId }) => tabId === left.tabId) ?? left
    if (isUnsaved || topmostDialog() || isTextFocused()) pages.push({ ...left, host, isUnsaved })
    const saved = pages.filter((page) => !page.isUnsaved && page.tabId !== active)
    if (saved.length > MAX_SAVED) pages.splice(pages.indexOf(saved[0]!), 1)
  }
  const tabs = groupOf(state, state.activeWorkspaceSlug)?.tabs ?? []
  const next = pages.filter((page) =>
    tabs.some(({ id, url }) => id === page.tabId && (id === active || url === page.url)),
  )
  if (next.length !== before.length || next.some((page, at) => page !== before[at]))
    useKeptPages.setState({ pages: next })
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
