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

for (const type of ['click', 'auxclick'] as const)
  window.addEventListener(
    type,
    (event) => {
      // Must be the last listener, because the handlers under test ignore events that are already prevented.
      window.removeEventListener(type, keepInTab)
      window.addEventListener(type, keepInTab)
      // An event that is stopped doesn't reach that listener.
      event.stopPropagation = () => {
        Event.prototype.stopPropagation.call(event)
        keepInTab(event)
      }
    },
    { capture: true },
  )
