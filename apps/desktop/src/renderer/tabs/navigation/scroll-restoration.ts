import { isInTextField } from '@quorvel/core/lib/text-field.ts'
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

/** Sets the element that contains the active tab's page. */
export function setActiveHost(element: HTMLElement | null): void {
  activeHost = element
}

/** Whether the element is part of the active tab's page, and not of the tab bar or the sidebar, for example. */
export const isInPage = (element: EventTarget | null): boolean =>
  element instanceof Element && activeHost?.contains(element) === true

/** Whether a text field of the active tab's page has the focus. */
export const isTextFocused = ({ activeElement } = document): boolean =>
  isInPage(activeElement) && isInTextField(activeElement)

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

/** Returns the scroll positions of the current page, by container. */
export function captureScrollEntries(tabId: string): Record<string, ScrollEntry> {
  const roots = [...(activeHost?.querySelectorAll(`[${SCROLL_ROOT}]`) ?? [])]
  return Object.fromEntries([
    ...roots.map((root) => [root.getAttribute(SCROLL_ROOT)!, captureElementScrollEntry(root)] as const),
    ...[...(externalSources.get(tabId) ?? [])].map(([key, source]) => [key, source.capture()] as const),
  ])
}

/** URLs that differ only in their query share their scroll positions. */
export const routeKeyOf = (url: string): string => splitTabUrl(url).pathname

/**
 * Stores what a tab's pages keep between visits. Reads the current route on each call, because the tab can navigate.
 */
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
    /** Returns a function to call when the container unmounts while its page stays. */
    registerScrollRoot(containerKey, element) {
      const routeKey = shown()?.routeKey
      const { mountGeneration } = useTabStore.getState()
      if (routeKey === undefined || !element.hasAttribute(SCROLL_ROOT)) return () => {}
      return () => {
        // When the whole page was left, its positions are already stored, and this container may already be empty.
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
