import { useNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { useEffect, useEffectEvent } from 'react'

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
export function useContentLinks(follow: (link: ContentLink) => void): void {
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

/** Follows them in a main window: in place, or in a tab. */
export function InternalLinkHandler(): null {
  const { push, openInNewTab } = useNavigation()
  useContentLinks(({ path, disposition = 'push' }) => {
    if (disposition === 'push' || !openInNewTab) push(path)
    else openInNewTab(path, undefined, { activate: disposition === 'foreground-tab' })
  })
  return null
}
