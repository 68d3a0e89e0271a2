import { useNavigationActions } from './navigation-context.tsx'

/** Leaves a page that is no more: to where the person came from, or else to the given path. */
export function useBackOrReplace(): (fallbackPath: string) => void {
  const { back, canGoBack, replace } = useNavigationActions()
  return (fallbackPath) => (canGoBack?.() ? back() : replace(fallbackPath))
}
