import { lazy, Suspense, useEffect, useState } from 'react'
import { desktopAPI } from '../platform/desktop-bridge.ts'

const DevBar = lazy(() => import('./dev-bar.tsx'))

/** The developers' bar, where the build has it and the menu shows it. Its code loads only then. */
export function DevToolbar() {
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
