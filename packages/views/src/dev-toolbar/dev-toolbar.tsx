import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { lazy, Suspense, useEffect, useState } from 'react'
import { desktopAPI } from '../platform/desktop-bridge.ts'

const DevBar = lazy(() => import('./dev-bar.tsx'))

/**
 * Renders the development toolbar if it is enabled in the application's menu. Its code is only loaded then. Waits for the
 * first frame, because the question blocks the page.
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
