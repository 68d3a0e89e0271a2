import { openDialog } from './dialog-keys.ts'

const DOUBLE_CLICK_MS = 250
/** How many pixels a pressed pointer can move and still click. */
const TREMOR = 5
const controls = 'button, a, [role=button], [role=option], [role^=menuitem], [role=switch], [role=checkbox], [role=tab]'
const controlAt = ({ target }: Event) => (target instanceof Element ? target.closest(controls) : null)

/** The dialog in front when the pointer was pressed. */
let dialogAtPress: HTMLElement | undefined
let last: { control: Element | null; label: string | null; time: number } | undefined

/**
 * A click can put another control under the pointer, such as Stop in place of Send. This listener drops the second half
 * of a double click if it hits that control. React can reuse the element for it, so the labels are compared, too. It also
 * drops a click whose press has opened a question, for example because it left a popover with unsaved text.
 */
function dropUnmeantClick(event: MouseEvent): void {
  const control = controlAt(event)
  const label = control && (control.ariaLabel ?? control.textContent)
  const isOther = control !== last?.control || label !== last?.label
  const isSecond = isOther && event.detail === 2 && last && event.timeStamp - last.time < DOUBLE_CLICK_MS
  const dialog = openDialog()
  const isBehindQuestion = event.detail > 0 && dialog !== dialogAtPress && dialog?.contains(control) === false
  if (control && (isSecond || isBehindQuestion)) {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  last = { control, label, time: event.timeStamp }
}

/**
 * The page can move under a pressed button, for example because a field above it loses the focus and closes. The browser
 * would then send no click. It does if the button has captured the pointer, as browsers do by themselves for touch.
 */
function keepPress(press: PointerEvent): void {
  const { target, pointerId } = press
  dialogAtPress = openDialog()
  if (press.pointerType !== 'mouse' || press.button !== 0 || !controlAt(press)) return
  // Not the control itself, because something inside of it may have its own listener.
  const pressed = target as Element
  pressed.setPointerCapture(pointerId)
  // A drag, or somebody who has thought better of it.
  const release = ({ clientX, clientY }: PointerEvent) => {
    if (Math.hypot(clientX - press.clientX, clientY - press.clientY) < TREMOR) return
    // A control that handles the press itself, such as hold-to-talk, can have captured the pointer for its own use.
    if (!press.defaultPrevented) pressed.releasePointerCapture(pointerId)
    removeEventListener('pointermove', release, true)
  }
  addEventListener('pointermove', release, true)
}

if (typeof window !== 'undefined') {
  window.addEventListener('click', dropUnmeantClick, true)
  window.addEventListener('pointerdown', keepPress, true)
}
