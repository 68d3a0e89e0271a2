import { isInTextField } from '@quorvel/core/lib/text-field.ts'
import { isShortcutModifierKey } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { isPortalLayerShortcutTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { loadScreenOf } from '../../routes.tsx'
import { useRenderedRouteStore } from '../../shell/rendered-route-store.ts'
import { isInPage } from './scroll-restoration.ts'
import type { AppRouter } from './tab-coordinator.ts'

/**
 * While the next page renders, the page being left would still get the keys: "S" would change the status of its issue.
 * So a key first renders the next page at once, and then acts there. Returns a function that stops this.
 */
export function showNextPageOnKey(router: AppRouter): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const { location, matches } = router.state
    const { key, target } = event
    const shown = useRenderedRouteStore.getState().pathname
    // The path is empty until the first page is rendered.
    if (shown === '' || shown === location.pathname || isShortcutModifierKey(key)) return
    if (isInTextField(target) || isPortalLayerShortcutTarget(target)) return
    // A page whose code is still loading can't be rendered yet. Its keys are ignored, but Ctrl+K still opens the palette, and
    // Enter still presses a focused tab.
    const isLoading = loadScreenOf(matches) !== undefined
    const isForPage = target === document.body || isInPage(target) || /^\S$/u.test(key)
    if (isLoading && (event.ctrlKey || event.metaKey || event.altKey || !isForPage)) return
    const isReady = !isLoading && !event.repeat
    if (isReady) void router.navigate(location, { replace: true, flushSync: true })
    const focused = document.activeElement ?? document.body
    if (isReady && focused === target) return
    event.stopImmediatePropagation()
    // The next page has moved the focus. Its element gets the key, and the browser types the letter there.
    if (!isReady || !focused.dispatchEvent(new KeyboardEvent('keydown', event))) event.preventDefault()
  }
  window.addEventListener('keydown', onKeyDown, true)
  return () => window.removeEventListener('keydown', onKeyDown, true)
}
