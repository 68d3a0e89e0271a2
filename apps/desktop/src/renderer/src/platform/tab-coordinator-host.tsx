import { ScrollRestorationProvider } from '@quorvel/views/platform/scroll-restoration.tsx'
import { useMemo, useState } from 'react'
import { RouterProvider } from 'react-router'
import { getAppRouter } from '../app-router.ts'
import { useActiveTabIdentity } from '../stores/tab-store.ts'
import { initIssueViewTabs } from './issue-views.ts'
import { warmScreens } from './lazy-screen.tsx'
import { createScrollRestorationAdapter, setActiveHost } from './scroll-restoration.ts'
import { startTabCoordinator } from './tab-coordinator.ts'

let isStarted = false

/** Once for the page, for as long as it lives. */
export function initTabCoordinator(): void {
  if (isStarted) return
  isStarted = true
  initIssueViewTabs()
  startTabCoordinator(getAppRouter())
  void warmScreens()
}

/** The active tab's page. */
export function ActiveTabHost({ tabId }: { tabId: string }) {
  const adapter = useMemo(() => createScrollRestorationAdapter(tabId), [tabId])
  return (
    <div ref={setActiveHost} className="contents">
      <ScrollRestorationProvider adapter={adapter}>
        <RouterProvider router={getAppRouter()} />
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
