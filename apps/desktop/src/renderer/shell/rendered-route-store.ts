import { useLayoutEffect } from 'react'
import { create } from 'zustand'

/** The path of the page that is currently rendered. While a page loads, this differs from the active tab's URL. */
export const useRenderedRouteStore = create(() => ({ pathname: '' }))

/**
 * Stores the address of the rendered page. The document element has it as `data-page`, for `interrupted-text.ts`, developer tools and
 * journeys.
 */
export function useReportRenderedRoute(pathname: string, search: string): void {
  // Layout effects, so that the side panel changes in the same paint as the page.
  useLayoutEffect(() => useRenderedRouteStore.setState({ pathname }), [pathname])
  useLayoutEffect(() => {
    document.documentElement.dataset['page'] = pathname + search
  }, [pathname, search])
}
