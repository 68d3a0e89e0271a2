import { useOptionalNavigationActions } from './navigation-context.tsx'

/** Where this workspace's pages are found on the web, so that links to them open here; "" outside a window's navigation. */
export function useAppOrigin(): string {
  const home = useOptionalNavigationActions()?.getShareableUrl('/') ?? ''
  return URL.canParse(home) ? new URL(home).origin : ''
}
