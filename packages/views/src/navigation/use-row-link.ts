import { useCallback, type MouseEvent } from 'react'
import { navigateWithIntent, resolveClickIntent, type ClickIntent } from './click-intent.ts'
import { useNavigationActions } from './navigation-context.tsx'

/** Handlers that make a row behave like a link although it isn't an anchor. */
export function useRowLink() {
  const navigation = useNavigationActions()
  return useCallback(
    (href: string, newTabTitle?: string, onNavigateInPlace?: () => void) => {
      const open = (intent: ClickIntent) => {
        if (intent === 'push') onNavigateInPlace?.()
        navigateWithIntent(navigation, href, intent, newTabTitle)
      }
      return {
        onClick: (event: MouseEvent) => {
          if (!event.defaultPrevented && event.button === 0) open(resolveClickIntent(event))
        },
        onAuxClick: (event: MouseEvent) => {
          if (event.defaultPrevented || event.button !== 1) return
          event.preventDefault()
          open('background-tab')
        },
        onMouseEnter: () => navigation.prefetch?.(href),
      }
    },
    [navigation],
  )
}
