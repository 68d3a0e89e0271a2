import { useEffect } from 'react'
import { useTabStore } from '../tabs/store/tab-store.ts'

/** Trackpad swipes navigate through the active tab's history. */
export function useNativeNavigationGestures(): void {
  useEffect(
    () =>
      window.desktopAPI?.onNavigationGesture((direction) => {
        const tabs = useTabStore.getState()
        if (direction === 'back') tabs.goBack()
        else tabs.goForward()
      }),
    [],
  )
}
