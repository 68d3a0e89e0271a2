import { preloadLazyComponents } from '@quorvel/core/lib/lazy-component.tsx'
import { ScrollRestorationProvider } from '@quorvel/views/platform/scroll-restoration.tsx'
import { useEffect, useMemo, useState } from 'react'
import { RouterProvider } from 'react-router'
import { getAppRouter } from '../../app-router.ts'
import { loadScreenAt, loadScreenOf } from '../../routes.tsx'
import { useWorkspaceOnShow } from '../../routes/workspace-route-layout.tsx'
import { useActiveTabIdentity, useTabStore } from '../store/tab-store.ts'
import type { TabState } from '../store/tab-types.ts'
import { initIssueViewTabs } from './issue-views.ts'
import { createScrollRestorationAdapter, setActiveHost } from './scroll-restoration.ts'
import { startTabCoordinator } from './tab-coordinator.ts'

/** Delays preloading the code of further pages until the first page has loaded its data. */
const PRELOAD_AFTER_MS = 1000

let isStarted = false

/** Starts the coordinator once. It runs until the page is unloaded. */
export function initTabCoordinator(): void {
  if (isStarted) return
  isStarted = true
  initIssueViewTabs()
  startTabCoordinator(getAppRouter())
  loadNewTabs()
  setTimeout(preloadLazyComponents, PRELOAD_AFTER_MS)
}

/** Preloads the page of a tab that opens in the background, because the user will probably switch to it next. */
function loadNewTabs(): void {
  const tabsOf = (state: TabState) => Object.values(state.byWorkspace).flatMap(({ tabs }) => tabs)
  let known = new Set(tabsOf(useTabStore.getState()).map(({ id }) => id))
  useTabStore.subscribe((state) => {
    const tabs = tabsOf(state)
    for (const { id, url } of tabs) if (!known.has(id)) void loadScreenAt(url)
    known = new Set(tabs.map(({ id }) => id))
  })
}

/**
 * Whether the page's code has loaded. Rendering it earlier would suspend, and React delays the next update after a
 * suspension by 300 ms.
 */
function useIsScreenLoaded(): boolean {
  const [loading] = useState(() => loadScreenOf(getAppRouter().state.matches))
  const [isThere, setThere] = useState(!loading)
  useEffect(() => void loading?.then(() => setThere(true)), [loading])
  return isThere
}

/**
 * Keeps the workspace current until the page has loaded. Without one, the window would hide its navigation, panel and
 * dialogs.
 */
function WorkspaceWhileLoading() {
  useWorkspaceOnShow(useTabStore((state) => state.activeWorkspaceSlug) ?? undefined)
  return null
}

/** Renders the active tab's page. */
export function ActiveTabHost({ tabId }: { tabId: string }) {
  const adapter = useMemo(() => createScrollRestorationAdapter(tabId), [tabId])
  const isReady = useIsScreenLoaded()
  return (
    <div ref={setActiveHost} className="contents">
      <ScrollRestorationProvider adapter={adapter}>
        {isReady ? <RouterProvider router={getAppRouter()} /> : <WorkspaceWhileLoading />}
      </ScrollRestorationProvider>
    </div>
  )
}

/** Renders only the active tab. The others are unmounted. */
export function TabContent() {
  // Started before the first render, so that the router is already on the active tab's URL.
  useState(initTabCoordinator)
  const { slug, tabId, generation } = useActiveTabIdentity()
  // The key remounts the page for each tab, even if two tabs show the same route. It also shows a new tab at once,
  // while navigation within a tab waits for the next page.
  return tabId && <ActiveTabHost key={`${slug}:${tabId}:${generation}`} tabId={tabId} />
}
