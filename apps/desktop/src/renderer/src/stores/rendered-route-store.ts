import { useLayoutEffect } from 'react'
import { useLocation } from 'react-router'
import { create } from 'zustand'

/** The path of the page that the window shows. It follows the active tab's address once the page has rendered. */
export const useRenderedRouteStore = create<{ pathname: string }>()(() => ({ pathname: '/' }))

/** For the frame around the tab's pages, inside the router. */
export function useRecordRenderedRoute(): void {
  const { pathname } = useLocation()
  useLayoutEffect(() => useRenderedRouteStore.setState({ pathname }), [pathname])
}
