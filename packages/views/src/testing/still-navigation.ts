import type { NavigationAdapter } from '../navigation/navigation-adapter.ts'

/** A navigation adapter that does nothing, except for the functions that a test passes. */
export const stillNavigation = (own: Partial<NavigationAdapter> = {}): NavigationAdapter => ({
  push: () => {},
  replace: () => {},
  back: () => {},
  pathname: '/',
  searchParams: new URLSearchParams(),
  hash: '',
  getShareableUrl: (path) => `https://team.example${path}`,
  ...own,
})
