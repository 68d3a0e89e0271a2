import { useNavigationActions } from './navigation-context.tsx'

/** Leaves a page whose record was deleted: goes back if there is history, otherwise to the given path. */
export function useBackOrReplace(): (fallbackPath: string) => void {
  const { back, canGoBack, replace } = useNavigationActions()
  return (fallbackPath) => (canGoBack?.() ? back() : replace(fallbackPath))
}
