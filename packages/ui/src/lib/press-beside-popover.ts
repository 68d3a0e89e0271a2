/** Whether the event is on a row or card, but not on a button or field in it. A click there opens the row's page. */
const isOnRow = ({ target }: Event) =>
  target instanceof Element &&
  target.closest('[data-peek-target], [role=row]') !== null &&
  target.closest('button, input, [data-slot=popover-content]') === null

/** Whether the last press was on a row and has closed a popover. */
let hasClosedPopover = false

function onPointerDown(event: PointerEvent): void {
  // A popover that was opened by hovering doesn't have the focus. A click beside it may open a row.
  hasClosedPopover = isOnRow(event) && document.querySelector('[data-slot=popover-content]:focus-within') !== null
}

/** A click that closes a popover must not also open the row under it. */
function dropClick(event: MouseEvent): void {
  // Enter on a link also causes a click, with a `detail` of 0, but no press before it.
  if (!hasClosedPopover || event.detail === 0 || !isOnRow(event)) return
  event.preventDefault()
  event.stopPropagation()
}

if (typeof window !== 'undefined') {
  window.addEventListener('pointerdown', onPointerDown, true)
  window.addEventListener('click', dropClick, true)
}
