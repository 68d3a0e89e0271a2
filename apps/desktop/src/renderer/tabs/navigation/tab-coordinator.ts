import { createPath, type createMemoryRouter } from 'react-router'
import { useRenderedRouteStore } from '../../shell/rendered-route-store.ts'
import { getActiveTab, useTabStore, type TabStore } from '../store/tab-store.ts'
import type { TabState } from '../store/tab-types.ts'
import { captureScrollEntries, forgetExternalScrollSources, routeKeyOf } from './scroll-restoration.ts'

export type AppRouter = ReturnType<typeof createMemoryRouter>

const MAX_RECOVERY_ATTEMPTS = 3
/** Where the router waits while the window shows no tab. */
const PARKED = '/'

/** What the window shows. Another tab, another workspace and a reload are each another host. */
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

/**
 * Keeps the window's one router on the active tab's address. Nothing else moves it: a move that did not start here is undone. Before a
 * page goes away its scroll offsets go into its tab. Answers how to stop.
 */
export function startTabCoordinator(router: AppRouter): () => void {
  const pendingMoves = new Set<{ url: string }>()
  let recoveryAttempts = 0
  let last = shownBy(useTabStore.getState())
  /** The router tidies addresses up ("//", a lone "?"), so it is compared with where it landed. */
  let landing = { target: PARKED, url: PARKED }

  const target = () => getActiveTab(useTabStore.getState())?.url ?? PARKED
  const routerUrl = () => createPath(router.state.location)
  const isAt = (url: string) => routerUrl() === (landing.target === url ? landing.url : url)

  function reconcile(): void {
    const url = target()
    if (isAt(url)) return
    const move = { url }
    pendingMoves.add(move)
    // A move that another one overtakes is never reported, and must not vouch for a stray one later.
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
      // The store tells of a change before any screen renders it, so the page that is left still stands as it was.
      if (left.tabId !== undefined && left.url !== undefined)
        state.commitScrollMemento(left.tabId, routeKeyOf(left.url), captureScrollEntries(left.tabId))
      if (isOtherHost && left.tabId !== undefined) forgetExternalScrollSources(left.tabId)
      // Nothing of the tab that is left stays, so rail and panel change in the same drawing as the page, which is laid out once.
      if (isOtherHost && next.url !== undefined) useRenderedRouteStore.setState({ pathname: routeKeyOf(next.url) })
    }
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
