import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import type {
  ExternalScrollSource,
  ScrollEntry,
  ScrollRestorationAdapter,
} from '@quorvel/views/platform/scroll-restoration.tsx'
import { scrollMementoKey } from '../store/tab-group.ts'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'

const SCROLL_ROOT = 'data-tab-scroll-root'

const externalSources = new Map<string, Map<string, ExternalScrollSource>>()
let activeHost: HTMLElement | null = null

/** The element that holds the active tab's page. */
export function setActiveHost(element: HTMLElement | null): void {
  activeHost = element
}

export function registerExternalScrollSource(
  tabId: string,
  containerKey: string,
  source: ExternalScrollSource | null,
): void {
  const sources = externalSources.get(tabId) ?? new Map<string, ExternalScrollSource>()
  if (source) sources.set(containerKey, source)
  else sources.delete(containerKey)
  if (sources.size > 0) externalSources.set(tabId, sources)
  else externalSources.delete(tabId)
}

export const forgetExternalScrollSources = (tabId: string): void => void externalSources.delete(tabId)

const captureElementScrollEntry = ({ scrollTop, scrollLeft }: Element): ScrollEntry => ({
  top: scrollTop,
  left: scrollLeft,
})

/** Where the page on show is scrolled to, by container. */
export function captureScrollEntries(tabId: string): Record<string, ScrollEntry> {
  const roots = [...(activeHost?.querySelectorAll(`[${SCROLL_ROOT}]`) ?? [])]
  return Object.fromEntries([
    ...roots.map((root) => [root.getAttribute(SCROLL_ROOT)!, captureElementScrollEntry(root)] as const),
    ...[...(externalSources.get(tabId) ?? [])].map(([key, source]) => [key, source.capture()] as const),
  ])
}

/** Views that differ only in their query share their offsets. */
export const routeKeyOf = (url: string): string => splitTabUrl(url).pathname

/** What a tab's screens keep across visits. Looks the route up each time, since the tab moves on while its adapter stays. */
export function createScrollRestorationAdapter(tabId: string) {
  const shown = () => {
    const tab = getActiveTab(useTabStore.getState())
    return tab?.id === tabId ? { routeKey: routeKeyOf(tab.url), memento: tab.memento } : undefined
  }
  return {
    get(containerKey) {
      const now = shown()
      return now?.memento.scroll[scrollMementoKey(now.routeKey, containerKey)]
    },
    /** Answers what to call when the container goes away while its page stays. */
    registerScrollRoot(containerKey, element) {
      const routeKey = shown()?.routeKey
      const { mountGeneration } = useTabStore.getState()
      if (routeKey === undefined || !element.hasAttribute(SCROLL_ROOT)) return () => {}
      return () => {
        // Once the page itself is left, its offsets are stored already, and this container may be torn down to nothing.
        const tabs = useTabStore.getState()
        if (shown()?.routeKey !== routeKey || tabs.mountGeneration !== mountGeneration) return
        tabs.commitScrollMemento(tabId, routeKey, { [containerKey]: captureElementScrollEntry(element) })
      }
    },
    getViewState(entryKey) {
      const now = shown()
      return now?.memento.view[scrollMementoKey(now.routeKey, entryKey)]
    },
    setViewState(entryKey, value) {
      const now = shown()
      if (now) useTabStore.getState().commitViewState(tabId, now.routeKey, entryKey, value)
    },
    registerExternalSource: (containerKey, source) => registerExternalScrollSource(tabId, containerKey, source),
  } satisfies ScrollRestorationAdapter
}
