import { useLayoutEffect } from 'react'
import { create } from 'zustand'

/** The path of the page that is currently rendered. While a page loads, this differs from the active tab's URL. */
export const useRenderedRouteStore = create(() => ({ pathname: '' }))

/** Records that the page at this path is rendered. */
export function useReportRenderedRoute(pathname: string): void {
  // A layout effect, so that the side panel changes in the same paint as the page.
  useLayoutEffect(() => useRenderedRouteStore.setState({ pathname }), [pathname])
}
