import { useEffect, useEffectEvent } from 'react'
import { tabNavigation } from '../tabs/navigation/navigation-adapter.ts'

/** Where a click on a link in a comment or description opens the target. */
export type ContentLinkDisposition = 'push' | 'foreground-tab' | 'background-tab'

export interface ContentLink {
  path: string
  disposition?: ContentLinkDisposition
}

/**
 * Handles the DOM event "quorvel:navigate", which links in comments and descriptions dispatch, because the code
 * that renders them has no access to navigation.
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

/** In a main window, links open in the active tab or in a new one. */
export const useInternalLinkHandler = (): void => useContentLinkHandler(routeContentLinkPath)
