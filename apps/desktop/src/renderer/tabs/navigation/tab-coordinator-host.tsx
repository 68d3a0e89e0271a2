import { preloadLazyComponents } from '@quorvel/core/lib/lazy-component.tsx'
import { usePageQuestion } from '@quorvel/ui/hooks/use-discard-question.tsx'
import { returnToText, textInUse, type FocusOrigin } from '@quorvel/ui/lib/focus-origin.ts'
import { ScrollRestorationProvider } from '@quorvel/views/platform/scroll-restoration.tsx'
import { Activity, Fragment, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { RouterProvider } from 'react-router/dom'
import { getAppRouter } from '../../app-router.ts'
import { loadScreenOf } from '../../routes.tsx'
import { isWindowCovered } from '../../content/window-overlay-store.ts'
import { useSetCurrentWorkspace } from '../../routes/workspace-route-layout.tsx'
import { getActiveTab, useActiveTabIdentity, useTabStore } from '../store/tab-store.ts'
import { initIssueViewTabs } from './issue-views.ts'
import { KeepsData } from './keeps-data.tsx'
import { guardKeptPages, useKeptPages } from './kept-pages.ts'
import { showNextPageOnKey } from './next-page-keys.ts'
import { createScrollRestorationAdapter, setActiveHost } from './scroll-restoration.ts'
import { startTabCoordinator, type AppRouter } from './tab-coordinator.ts'

/** Delays preloading the code of further pages until the first page has loaded its data. */
const PRELOAD_AFTER_MS = 1000

let isStarted = false

/** Starts the coordinator once. It runs until the page is unloaded. */
export function initTabCoordinator(): void {
  if (isStarted) return
  isStarted = true
  initIssueViewTabs()
  startTabCoordinator(getAppRouter())
  showNextPageOnKey(getAppRouter())
  guardKeptPages()
  setTimeout(preloadLazyComponents, PRELOAD_AFTER_MS)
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

/** The window's router, which reports only the moves of this tab: its page must not follow those of another. */
function routerOf(tabId: string): AppRouter {
  const router = getAppRouter()
  const subscribe: AppRouter['subscribe'] = (follow) =>
    router.subscribe((...move) => {
      if (getActiveTab(useTabStore.getState())?.id === tabId) follow(...move)
    })
  return Object.create(router, { subscribe: { value: subscribe } }) as AppRouter
}

const hasVisibleFocus = ({ activeElement, body } = document) =>
  activeElement !== null && activeElement !== body && activeElement.checkVisibility()

/** Renders a tab's page. */
export function TabHost({ tabId }: { tabId: string }) {
  const adapter = useMemo(() => createScrollRestorationAdapter(tabId), [tabId])
  const isReady = useIsScreenLoaded()
  const [router] = useState(() => routerOf(tabId))
  const { attach, question } = usePageQuestion(isWindowCovered)
  const text = useRef<FocusOrigin>(undefined)
  const ref = useCallback(
    (element: HTMLDivElement) => {
      setActiveHost(element)
      // Gives the focus back to the text that had it when the page was hidden, unless a dialog of the window has it now.
      if (text.current && !hasVisibleFocus()) returnToText(text.current)
      const detach = attach(element)
      return () => {
        const used = textInUse()
        // A text that is still visible isn't part of the hidden page, such as a message in the floating chat.
        queueMicrotask(() => (text.current = used?.element.checkVisibility() ? undefined : used))
        setActiveHost(null)
        detach()
      }
    },
    [attach],
  )
  return (
    <div ref={ref} className="contents">
      <ScrollRestorationProvider adapter={adapter}>
        {isReady && <RouterProvider router={router} />}
      </ScrollRestorationProvider>
      {question}
    </div>
  )
}

/** Renders the page of the active tab, and the pages in `useKeptPages`, which are hidden. */
export function TabContent() {
  // Started before the first render, so that the router is already on the active tab's URL.
  useState(initTabCoordinator)
  const { slug, tabId, generation } = useActiveTabIdentity()
  useSetCurrentWorkspace(slug ?? undefined)
  const pages = useKeptPages((state) => state.pages)
  // The key remounts the page for each tab, even if two tabs show the same route. It also shows a new tab at once,
  // while navigation within a tab waits for the next page.
  const isKept = pages.some((page) => page.tabId === tabId)
  const hosts = tabId && !isKept ? [...pages, { tabId, host: `${slug}:${tabId}:${generation}` }] : pages
  return hosts.map((page) => (
    <Fragment key={page.host}>
      <Activity mode={page.tabId === tabId ? 'visible' : 'hidden'}>
        <TabHost tabId={page.tabId} />
      </Activity>
      {page.tabId !== tabId && <KeepsData />}
    </Fragment>
  ))
}
