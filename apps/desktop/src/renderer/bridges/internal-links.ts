import { useEffect, useEffectEvent } from 'react'
import { tabNavigation } from '../tabs/navigation/navigation-adapter.ts'

/** How a click on a link inside written content wants to be followed. */
export type ContentLinkDisposition = 'push' | 'foreground-tab' | 'background-tab'

export interface ContentLink {
  path: string
  disposition?: ContentLinkDisposition
}

/**
 * Hears the page event "quorvel:navigate", by which links in comments and descriptions ask the window to go somewhere. Content
 * is drawn by code that knows no navigation.
 */
export function useContentLinkHandler(follow: (link: ContentLink) => void): void {
  const latest = useEffectEvent(follow)
  useEffect(() => {
    const hear = (event: Event) => {
      const { path, disposition } = ((event as CustomEvent).detail ?? {}) as Partial<ContentLink>
      if (typeof path === 'string' && path) latest({ path, ...(disposition && { disposition }) })
    }
    window.addEventListener('quorvel:navigate', hear)
    return () => window.removeEventListener('quorvel:navigate', hear)
  }, [])
}

function routeContentLinkPath({ path, disposition = 'push' }: ContentLink): void {
  if (disposition === 'push') tabNavigation.push(path)
  else tabNavigation.openInNewTab(path, undefined, { activate: disposition === 'foreground-tab' })
}

/** Follows them in a main window: in place, or in a tab. */
export const useInternalLinkHandler = (): void => useContentLinkHandler(routeContentLinkPath)
