import { areKeysHeld } from '@quorvel/core/lib/held-keys.ts'
import { isInTextField } from '@quorvel/core/lib/text-field.ts'
import { isShortcutModifierKey } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { isImeComposing, isPortalLayerShortcutTarget, isWithin } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useRenderedRouteStore } from '../../shell/rendered-route-store.ts'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import { routeKeyOf } from './scroll-restoration.ts'

/** If a page takes longer to appear, keys go to the shown page again, so that the keyboard is never blocked. */
const PAGE_WITHIN_MS = 2000

const nextTask = () => new Promise((resolve) => setTimeout(resolve))
const isLetter = (key: string) => /^.$/u.test(key)

const isPlain = (event: KeyboardEvent) =>
  !(event.ctrlKey || event.metaKey || event.altKey || isShortcutModifierKey(event.key) || isImeComposing(event))

/** Whether the shown page would take the key. A focused link or button keeps all keys but letters. */
function isForPage({ key, target }: KeyboardEvent): boolean {
  if (isInTextField(target) || isPortalLayerShortcutTarget(target)) return false
  if (isLetter(key) && key !== ' ') return true
  return /^( |Enter|Arrow.*)$/.test(key) && !isWithin(target, 'a, button, [role=button]')
}

function press({ key, code, shiftKey }: KeyboardEvent): void {
  const target = document.activeElement ?? document.body
  // Deprecated, but the only way to type into every kind of editor, with undo.
  if (isLetter(key) && isInTextField(target)) document.execCommand('insertText', false, key)
  else target.dispatchEvent(new KeyboardEvent('keydown', { key, code, shiftKey, bubbles: true, cancelable: true }))
}

/**
 * While a tab's next page loads, the page that is being left is still visible and listens for keys. "S" would change the
 * status of the issue that was left, and "J" in the inbox would open a notification instead of the next page. So keys are
 * stored until the next page is rendered, and then simulated there. Returns a function that stops this.
 */
export function holdKeysForNextPage(): () => void {
  const shownPath = () => useRenderedRouteStore.getState().pathname
  let url = getActiveTab(useTabStore.getState())?.url
  let left = { path: '', at: -Infinity }
  let keys: KeyboardEvent[] = []
  let isPressing = false

  const isLoading = () =>
    url !== undefined &&
    shownPath() === left.path &&
    routeKeyOf(url) !== left.path &&
    performance.now() - left.at < PAGE_WITHIN_MS

  const onKeyDown = (event: KeyboardEvent) => {
    if (!event.isTrusted || !isPlain(event) || (areKeysHeld() && !isPressing)) return
    // The next page can already have focused a text field. What is typed on must not overtake the stored letters.
    const isTypedOn = isPressing && isInTextField(event.target) && /^(.|Enter|Backspace)$/u.test(event.key)
    if (!isTypedOn && !((isPressing || isLoading()) && isForPage(event))) return
    event.preventDefault()
    event.stopImmediatePropagation()
    if (event.key === 'Backspace') keys.pop()
    else if (!event.repeat) keys.push(event)
  }

  const pressAll = async () => {
    if (performance.now() - left.at > PAGE_WITHIN_MS) keys = []
    if (isPressing || keys.length === 0) return
    isPressing = true
    // A page starts to listen for keys after it was painted.
    await new Promise(requestAnimationFrame).then(nextTask)
    // A stored key can open yet another page. The keys after it are meant for that one.
    while (keys.length > 0 && !isLoading()) {
      press(keys.shift()!)
      // React must render the result of a key before the next one. If that is a dialog that is still loading, wait for it.
      do await nextTask()
      while (areKeysHeld())
    }
    isPressing = false
  }

  const stopTabs = useTabStore.subscribe((state) => {
    const next = getActiveTab(state)?.url
    if (next === url) return
    url = next
    left = { path: shownPath(), at: performance.now() }
    // Keys for a page that never appeared must not reach a later one.
    if (!isPressing) keys = []
  })
  const stopRoute = useRenderedRouteStore.subscribe(() => void pressAll())
  window.addEventListener('keydown', onKeyDown, true)
  return () => {
    stopTabs()
    stopRoute()
    window.removeEventListener('keydown', onKeyDown, true)
  }
}
