const DOUBLE_CLICK_MS = 250
const controls = 'button, a, [role=option], [role^=menuitem]'

let last: { control: Element | null; label: string | null; time: number } | undefined

/**
 * A click can put another control under the pointer, such as Stop in place of Send. This listener drops the second half
 * of a double click if it hits that control. React can reuse the element for it, so the labels are compared, too.
 */
function dropSecondClick(event: MouseEvent): void {
  const control = event.target instanceof Element ? event.target.closest(controls) : null
  const label = control && (control.ariaLabel ?? control.textContent)
  const isOther = control !== last?.control || label !== last?.label
  if (control && isOther && event.detail === 2 && last && event.timeStamp - last.time < DOUBLE_CLICK_MS) {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  last = { control, label, time: event.timeStamp }
}

if (typeof window !== 'undefined') window.addEventListener('click', dropSecondClick, true)
