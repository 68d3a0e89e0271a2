import { PageNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { Suspense, useLayoutEffect } from 'react'
import { Outlet, useLocation } from 'react-router'
import { useRenderedRouteStore } from '../shell/rendered-route-store.ts'
import { useOffsetsAtQuit } from './use-offsets-at-quit.ts'

/** Frames every page of a tab, and says which one has been drawn: a page may still load when the tab's address has moved on. */
export function PageShell() {
  const { pathname } = useLocation()
  useOffsetsAtQuit()
  return (
    <main className="relative min-h-0 flex-1 overflow-hidden">
      <Suspense>
        <RenderedRoute pathname={pathname} />
        <PageNavigation pathname={pathname}>
          <Outlet />
        </PageNavigation>
      </Suspense>
    </main>
  )
}

/** Inside the boundary, so that it counts a page only once all of it is there. */
function RenderedRoute({ pathname }: { pathname: string }) {
  // Before it is painted: the page must not be seen beside the panel of the one before.
  useLayoutEffect(() => useRenderedRouteStore.setState({ pathname }), [pathname])
  return null
}
