/*
 * Keeps browser tests from opening tabs. A new tab would cover the page that runs the tests, and Chromium renders a
 * covered page only once per second, so the following tests would time out.
 */
window.open = () => null

function keepInTab(event: MouseEvent): void {
  const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement)
  if (!link?.href) return
  const opensTab = link.target === '_blank' || event.ctrlKey || event.metaKey || event.shiftKey || event.button === 1
  if (opensTab) event.preventDefault()
}

for (const type of ['click', 'auxclick'] as const) {
  // On the window, so that the handlers of the tested components run first.
  window.addEventListener(type, keepInTab)
  // An event that is stopped doesn't reach the listener above.
  window.addEventListener(
    type,
    (event) => {
      event.stopPropagation = () => {
        Event.prototype.stopPropagation.call(event)
        keepInTab(event)
      }
    },
    { capture: true },
  )
}
