import { isInTextField } from '../lib/text-field.ts'
import { latinKey } from './latin-key.ts'
import { isEditableShortcutTarget } from './shortcut-target.ts'

/** The keys with which the browser scrolls. */
export const SCROLL_KEYS = new Set(['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' '])
const area = ({ clientWidth, clientHeight }: Element) => clientWidth * clientHeight

/**
 * Outside of text fields, the browser handles Ctrl+Z and Ctrl+Y by changing the field that was edited last, which may be out
 * of sight.
 */
function preventUndo(event: KeyboardEvent): void {
  const isUndo = (event.ctrlKey || event.metaKey) && /^[yz]$/i.test(latinKey(event))
  if (isUndo && !isEditableShortcutTarget(event.target)) event.preventDefault()
}

/**
 * Makes the scroll keys and Tab act on the page while no element has the focus, for example after a page was opened. The
 * browser scrolls the container of the focused element, and Tab continues from it. So the page's scroll container gets the
 * focus until the key is released. Also prevents undo outside of text fields. Returns a function that removes the listeners.
 */
export function handleKeysWithoutFocus(): () => void {
  let lastFocused: EventTarget | null = null
  const onFocusOut = ({ target }: FocusEvent) => (lastFocused = target)
  const onKeyDown = ({ key, defaultPrevented }: KeyboardEvent) => {
    if (defaultPrevented || document.activeElement !== document.body) return
    if (!SCROLL_KEYS.has(key) && key !== 'Tab') return
    // After Escape has left a text field, the browser's own Tab moves to the element behind that field.
    if (key === 'Tab' && lastFocused instanceof Element && isInTextField(lastFocused) && lastFocused.checkVisibility())
      return
    // The page's own container is larger than those of the sidebar and the floating chat.
    const [scroller] = [...document.querySelectorAll<HTMLElement>('[data-tab-scroll-root]')].toSorted(
      (one, other) => area(other) - area(one),
    )
    if (!scroller) return
    const isFocusable = scroller.hasAttribute('tabindex')
    if (!isFocusable) scroller.tabIndex = -1
    // A focus ring would flash around the page with each key.
    scroller.focus({ preventScroll: true, focusVisible: false })
    const release = () => {
      scroller.blur()
      if (!isFocusable) scroller.removeAttribute('tabindex')
    }
    window.addEventListener('keyup', release, { once: true })
  }
  window.addEventListener('focusout', onFocusOut)
  window.addEventListener('keydown', onKeyDown)
  window.addEventListener('keydown', preventUndo)
  return () => {
    window.removeEventListener('focusout', onFocusOut)
    window.removeEventListener('keydown', onKeyDown)
    window.removeEventListener('keydown', preventUndo)
  }
}
