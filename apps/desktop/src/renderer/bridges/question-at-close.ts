import { hasSessionToken } from '@quorvel/core/platform/session-token.ts'
import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import { useEffect } from 'react'

/** TypeScript has no types for the Navigation API yet. */
declare const navigation: EventTarget
interface NavigateEvent extends Event {
  navigationType: string
}

/** Asks before closing the window discards unsaved text. Loading the page anew isn't held up. */
export function useQuestionAtClose(): void {
  useEffect(() => {
    let isReloading = false
    const listeners = new AbortController()
    const options = { signal: listeners.signal }
    const noteReload = (event: Event) => (isReloading = (event as NavigateEvent).navigationType === 'reload')
    navigation.addEventListener('navigate', noteReload, options)
    window.addEventListener(
      'beforeunload',
      (event) => {
        // Nobody can save the text after another window has signed out.
        if (isReloading || !hasSessionToken()) return
        if (askBeforeDiscarding(() => window.desktopAPI?.closeWindow(), 'window')) event.preventDefault()
      },
      options,
    )
    return () => listeners.abort()
  }, [])
}
