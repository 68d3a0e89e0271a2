/**
 * Browsers remove the focus from a button when it is disabled, for example while a change is being saved. This listener
 * restores the focus when the button is enabled again, unless the user has pressed a key or clicked in the meantime.
 */
function returnWhenEnabled({ target }: FocusEvent): void {
  if (!(target instanceof HTMLElement) || !target.matches(':disabled')) return
  const watcher = new MutationObserver(() => {
    if (target.matches(':disabled')) return
    stop()
    // Restores the focus only if no other control has it. Without a focused control, the page or the dialog around the
    // button has the focus.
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
