const isOnRow = ({ target }: Event) =>
  target instanceof Element &&
  target.closest('[data-peek-target], [role=row]') !== null &&
  target.closest('button, input, [data-slot=popover-content]') === null

let closesPopover = false

/**
 * Rows and cards open when they are clicked anywhere. These listeners make a click that closes a popover do only that, and
 * not also open the row under it. Popovers that have opened on hover are ignored: they don't have the focus.
 */
if (typeof document !== 'undefined') {
  document.addEventListener(
    'pointerdown',
    (event) => {
      closesPopover = isOnRow(event) && document.querySelector('[data-slot=popover-content]:focus-within') !== null
    },
    true,
  )
  document.addEventListener(
    'click',
    (event) => {
      // Enter on a link also causes a click, but no `pointerdown`. Its `detail` is 0.
      if (!closesPopover || event.detail === 0 || !isOnRow(event)) return
      event.preventDefault()
      event.stopPropagation()
    },
    true,
  )
}
