import { hasSessionToken } from '@quorvel/core/platform/session-token.ts'
import { useEffect } from 'react'
import { captureScrollEntries, routeKeyOf } from '../tabs/navigation/scroll-restoration.ts'
import { getActiveTab, useTabStore } from '../tabs/store/tab-store.ts'

function keepOffsets(): void {
  // Another window may have signed out and cleared the stored tabs. Writing now would restore them for the next user.
  if (!hasSessionToken()) return
  const tabs = useTabStore.getState()
  const tab = getActiveTab(tabs)
  if (tab) tabs.commitScrollMemento(tab.id, routeKeyOf(tab.url), captureScrollEntries(tab.id))
}

/**
 * Saves the active tab's scroll positions when the window closes. Otherwise they are saved only when the user leaves
 * the tab.
 */
export function useOffsetsAtQuit(): void {
  useEffect(() => {
    window.addEventListener('pagehide', keepOffsets)
    return () => window.removeEventListener('pagehide', keepOffsets)
  }, [])
}
