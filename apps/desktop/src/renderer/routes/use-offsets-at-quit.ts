import { hasSessionToken } from '@quorvel/core/platform/session-token.ts'
import { useEffect } from 'react'
import { captureScrollEntries, routeKeyOf } from '../tabs/navigation/scroll-restoration.ts'
import { getActiveTab, useTabStore } from '../tabs/store/tab-store.ts'

function keepOffsets(): void {
  // Another window has signed out and emptied the stored tabs: the next person must not find these.
  if (!hasSessionToken()) return
  const tabs = useTabStore.getState()
  const tab = getActiveTab(tabs)
  if (tab) tabs.commitScrollMemento(tab.id, routeKeyOf(tab.url), captureScrollEntries(tab.id))
}

/** A tab keeps its offsets when it is left. Whoever quits leaves the one on show without any change of tabs. */
export function useOffsetsAtQuit(): void {
  useEffect(() => {
    window.addEventListener('pagehide', keepOffsets)
    return () => window.removeEventListener('pagehide', keepOffsets)
  }, [])
}
