import { reportPendingText } from '@quorvel/core/drafts/pending-text.ts'
import { leaveFocusedField } from '@quorvel/core/lib/text-field.ts'
import { createPath, type createMemoryRouter } from 'react-router'
import { useRenderedRouteStore } from '../../shell/rendered-route-store.ts'
import { getActiveTab, useTabStore, type TabStore } from '../store/tab-store.ts'
import type { TabState } from '../store/tab-types.ts'
import { keepInterruptedText } from './interrupted-text.ts'
import { updateKeptPages } from './kept-pages.ts'
import { captureScrollEntries, forgetExternalScrollSources, routeKeyOf } from './scroll-restoration.ts'

export type AppRouter = ReturnType<typeof createMemoryRouter>

const MAX_RECOVERY_ATTEMPTS = 3
/** The router's path while no tab is open. */
const PARKED = '/'

/** What the window shows. `host` changes with the tab, the workspace and on reload. */
interface Shown {
  host: string | undefined
  tabId: string | undefined
  url: string | undefined
}

function shownBy(state: TabState): Shown {
  const tab = getActiveTab(state)
  return {
    host: tab && `${state.activeWorkspaceSlug}:${tab.id}:${state.mountGeneration}`,
    tabId: tab?.id,
    url: tab?.url,
  }
}

const pageOf = (url: string | undefined) => url && routeKeyOf(url)

/**
 * Keeps the router on the active tab's URL. Any navigation that didn't start here is reverted. Stores a page's
 * scroll positions in its tab before the page is left. Returns a function that stops the coordinator.
 */
export function startTabCoordinator(router: AppRouter): () => void {
  const pendingMoves = new Set<{ url: string }>()
  let recoveryAttempts = 0
  let last = shownBy(useTabStore.getState())
  /**
   * The router normalises URLs ("//", a trailing "?"), so this remembers which location it reached for which target.
   */
  let landing = { target: PARKED, url: PARKED }

  const target = () => getActiveTab(useTabStore.getState())?.url ?? PARKED
  const routerUrl = () => createPath(router.state.location)
  const isAt = (url: string) => routerUrl() === (landing.target === url ? landing.url : url)

  function reconcile(): void {
    const url = target()
    if (isAt(url)) return
    const move = { url }
    pendingMoves.add(move)
    // The router doesn't report a navigation that was superseded by another. Its entry is removed, or it would excuse a
    // later foreign one.
    void router.navigate(url, { replace: true }).finally(() => pendingMoves.delete(move))
  }

  function handleRouterChange(): void {
    const [move] = pendingMoves
    if (move) {
      pendingMoves.delete(move)
      recoveryAttempts = 0
      landing = { target: move.url, url: routerUrl() }
      return
    }
    const url = target()
    if (isAt(url)) return
    if (recoveryAttempts >= MAX_RECOVERY_ATTEMPTS) {
      console.error(
        `[tab-coordinator] giving up recovery after ${MAX_RECOVERY_ATTEMPTS} attempts (router at "${routerUrl()}", session at "${url}")`,
      )
      return
    }
    recoveryAttempts += 1
    console.error(
      `[tab-coordinator] protocol error: router moved to "${routerUrl()}" without a Coordinator token (session at "${url}") — recovering (${recoveryAttempts}/${MAX_RECOVERY_ATTEMPTS})`,
    )
    reconcile()
  }

  function handleStoreChange(state: TabStore): void {
    const [left, next] = [last, shownBy(state)]
    const isOtherHost = next.host !== left.host
    if (isOtherHost || next.url !== left.url) {
      last = next
      keepInterruptedText()
      // The store calls this before the new page is rendered. The old page still has its workspace and scroll
      // positions, so its typed text and its scroll positions can be saved now.
      if (isOtherHost || pageOf(next.url) !== pageOf(left.url)) leaveFocusedField()
      if (isOtherHost) reportPendingText()
      if (left.tabId !== undefined && left.url !== undefined)
        state.commitScrollMemento(left.tabId, routeKeyOf(left.url), captureScrollEntries(left.tabId))
      if (isOtherHost && left.tabId !== undefined) forgetExternalScrollSources(left.tabId)
      const { host, tabId, url } = left
      updateKeptPages(state, isOtherHost && host && tabId && url ? { host, tabId, url } : undefined)
      // With another tab, the panel changes in the same render as the page, which avoids a second layout.
      if (isOtherHost && next.url !== undefined) useRenderedRouteStore.setState({ pathname: routeKeyOf(next.url) })
    } else updateKeptPages(state)
    reconcile()
  }

  const stopRouter = router.subscribe(handleRouterChange)
  const stopStore = useTabStore.subscribe(handleStoreChange)
  reconcile()
  return () => {
    stopRouter()
    stopStore()
  }
}
