/**
 * The browser takes the focus from a button that is disabled, for example while its change is being saved. This gives it
 * back as soon as the button is enabled again, unless a key or the pointer was pressed meanwhile.
 */
function returnWhenEnabled({ target }: FocusEvent): void {
  if (!(target instanceof HTMLElement) || !target.matches(':disabled')) return
  const watcher = new MutationObserver(() => {
    if (target.matches(':disabled')) return
    stop()
    // Without a focused element, a dialog focuses itself. Its button still gets the focus back.
    if (document.activeElement?.contains(target)) target.focus({ preventScroll: true })
  })
  const stop = () => {
    watcher.disconnect()
    window.removeEventListener('keydown', stop, true)
    window.removeEventListener('pointerdown', stop, true)
  }
  watcher.observe(target, { attributeFilter: ['disabled'] })
  window.addEventListener('keydown', stop, true)
  window.addEventListener('pointerdown', stop, true)
}

if (typeof window !== 'undefined') window.addEventListener('focusout', returnWhenEnabled, true)
