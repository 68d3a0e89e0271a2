import { useCallback } from 'react'
import { navigateWithIntent, type ClickIntent } from './click-intent.ts'
import { useNavigationActions } from './navigation-context.tsx'

/** Carries out an intent that was decided elsewhere, as in a menu. */
export function useIntentNavigate() {
  const navigation = useNavigationActions()
  return useCallback(
    (href: string, intent: ClickIntent, newTabTitle?: string) =>
      navigateWithIntent(navigation, href, intent, newTabTitle),
    [navigation],
  )
}
