/**
 * Gives the focus back to a button that was disabled for a moment, for example while its change was being saved. The
 * browser takes the focus from disabled buttons. The focus stays where it is if a key or the pointer was pressed
 * meanwhile.
 */
function returnWhenEnabled({ target }: FocusEvent): void {
  if (!(target instanceof HTMLElement) || !target.matches(':disabled')) return
  const watcher = new MutationObserver(() => {
    if (target.matches(':disabled')) return
    stop()
    // A dialog focuses itself when its button loses the focus. The button still gets the focus back.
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
