const isOnRow = ({ target }: Event) =>
  target instanceof Element &&
  target.closest('[data-peek-target], [role=row]') !== null &&
  target.closest('button, input, [data-slot=popover-content]') === null

let closesPopover = false

/**
 * The rows and cards of lists open when they are clicked anywhere. A click there that closes a popover must not also open one.
 * Popovers that are open because of hovering don't have the focus.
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
      if (!closesPopover || !isOnRow(event)) return
      event.preventDefault()
      event.stopPropagation()
    },
    true,
  )
}
