import { useCallback } from 'react'
import { navigateWithIntent, type ClickIntent } from './click-intent.ts'
import { useNavigationActions } from './navigation-context.tsx'

/** Navigates with an intent that was determined elsewhere, such as in a menu. */
export function useIntentNavigate() {
  const navigation = useNavigationActions()
  return useCallback(
    (href: string, intent: ClickIntent, newTabTitle?: string) =>
      navigateWithIntent(navigation, href, intent, newTabTitle),
    [navigation],
  )
}
