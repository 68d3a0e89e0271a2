import type { NavigationAdapter } from '../navigation/navigation-adapter.ts'

/** A window that stays where it is, but for what a test gives it. */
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
