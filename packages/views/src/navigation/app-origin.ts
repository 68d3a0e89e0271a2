import { useOptionalNavigationActions } from './navigation-context.tsx'

/**
 * Returns the origin of the application's web addresses, by which links to its own pages are recognised. Returns ""
 * outside a `NavigationProvider`.
 */
export function useAppOrigin(): string {
  const home = useOptionalNavigationActions()?.getShareableUrl('/') ?? ''
  return URL.canParse(home) ? new URL(home).origin : ''
}
