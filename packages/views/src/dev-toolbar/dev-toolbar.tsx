import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { lazy, Suspense, useEffect, useState } from 'react'
import { desktopAPI } from '../platform/desktop-bridge.ts'

const DevBar = lazy(() => import('./dev-bar.tsx'))

/**
 * Renders the development toolbar if it is enabled in the application's menu. Its code is only loaded then. Reading the
 * setting blocks the page until the main process responds, so it waits for the first frame.
 */
export const DevToolbar = () => useIsPainted() && <VisibleDevToolbar />

function VisibleDevToolbar() {
  const [isVisible, setVisible] = useState(() => desktopAPI()?.getDevToolbarVisible?.() ?? false)
  useEffect(() => desktopAPI()?.onDevToolbarVisibleChange?.(setVisible), [])
  return (
    isVisible && (
      <Suspense>
        <DevBar />
      </Suspense>
    )
  )
}
