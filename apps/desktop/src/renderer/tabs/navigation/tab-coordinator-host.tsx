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

/** By then the first page has its records; code that nobody needs yet must not get in its way. */
const PRELOAD_AFTER_MS = 1000

let isStarted = false

/** Once for the page, for as long as it lives. */
export function initTabCoordinator(): void {
  if (isStarted) return
  isStarted = true
  initIssueViewTabs()
  startTabCoordinator(getAppRouter())
  loadNewTabs()
  setTimeout(preloadLazyComponents, PRELOAD_AFTER_MS)
}

/** A tab that opens behind the others is likely the next one that is looked at. */
function loadNewTabs(): void {
  const tabsOf = (state: TabState) => Object.values(state.byWorkspace).flatMap(({ tabs }) => tabs)
  let known = new Set(tabsOf(useTabStore.getState()).map(({ id }) => id))
  useTabStore.subscribe((state) => {
    const tabs = tabsOf(state)
    for (const { id, url } of tabs) if (!known.has(id)) void loadScreenAt(url)
    known = new Set(tabs.map(({ id }) => id))
  })
}

/** Whether the code of the tab's page is there. Without it the page would begin blank, and React holds back what follows that for 300 ms. */
function useScreenCode(): boolean {
  const [loading] = useState(() => loadScreenOf(getAppRouter().state.matches))
  const [isThere, setThere] = useState(!loading)
  useEffect(() => void loading?.then(() => setThere(true)), [loading])
  return isThere
}

/** Until the page is there. The window would else be without a workspace, and take down its rail, its panel and its dialogs. */
function WorkspaceMeanwhile() {
  useWorkspaceOnShow(useTabStore((state) => state.activeWorkspaceSlug) ?? undefined)
  return null
}

/** The active tab's page. */
export function ActiveTabHost({ tabId }: { tabId: string }) {
  const adapter = useMemo(() => createScrollRestorationAdapter(tabId), [tabId])
  const isReady = useScreenCode()
  return (
    <div ref={setActiveHost} className="contents">
      <ScrollRestorationProvider adapter={adapter}>
        {isReady ? <RouterProvider router={getAppRouter()} /> : <WorkspaceMeanwhile />}
      </ScrollRestorationProvider>
    </div>
  )
}

/** What the window shows of its tabs: the pages of the active one alone. */
export function TabContent() {
  // Before the first page renders, so that the router stands on its address already.
  useState(initTabCoordinator)
  const { slug, tabId, generation } = useActiveTabIdentity()
  // Each tab gets a tree of its own, even where two show the same route; and it shows at once, while moves within a tab may wait for their page.
  return tabId && <ActiveTabHost key={`${slug}:${tabId}:${generation}`} tabId={tabId} />
}
