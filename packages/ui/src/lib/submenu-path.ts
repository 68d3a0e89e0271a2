/** If the pointer stops for longer than this on its way to the submenu, the submenu closes. */
const REST_MS = 300
/** How many pixels an unsteady hand may move away from the submenu without closing it. */
const TREMOR = 2
/** A steeper movement means that the user is going to another item of the same menu. */
const STEEPEST = 2

/**
 * Keeps an open submenu while the pointer is on its way there across the other items, however slowly. Base UI would close
 * it as soon as the pointer rests, so it only learns that the pointer has left the trigger when it goes elsewhere. Until
 * then, the other items ignore the pointer.
 */
export function keepSubmenu(leave: MouseEvent): void {
  const trigger = leave.currentTarget as HTMLElement
  const submenu = document.getElementById(trigger.getAttribute('aria-controls') ?? '')
  if (!leave.isTrusted || !submenu) return
  leave.stopImmediatePropagation()
  const { left, right, top, bottom } = submenu.getBoundingClientRect()
  const edge = left < leave.clientX ? right : left
  const x = leave.clientX - Math.sign(edge - leave.clientX) * TREMOR
  const y = leave.clientY
  const highest = Math.max(top - y, -STEEPEST * Math.abs(edge - x))
  const lowest = Math.min(bottom - y, STEEPEST * Math.abs(edge - x))

  const stop = new AbortController()
  const giveUp = () => {
    stop.abort()
    trigger.dispatchEvent(new MouseEvent('mouseleave', leave))
  }
  let rest = setTimeout(giveUp, REST_MS)
  stop.signal.addEventListener('abort', () => clearTimeout(rest))
  const listen = { capture: true, signal: stop.signal }
  addEventListener(
    'mousemove',
    ({ clientX, clientY, target }) => {
      if (submenu.contains(target as Node) || trigger.contains(target as Node)) return stop.abort()
      const done = (clientX - x) / (edge - x)
      const isOnWay = done > 0 && clientY - y > highest * done && clientY - y < lowest * done
      if (!isOnWay) return giveUp()
      clearTimeout(rest)
      rest = setTimeout(giveUp, REST_MS)
    },
    listen,
  )
  // The other items ignore the pointer, so pass the press on to the one under it.
  addEventListener(
    'pointerdown',
    (press) => {
      giveUp()
      trigger.closest<HTMLElement>('[role=menu]')?.style.removeProperty('pointer-events')
      press.stopImmediatePropagation()
      document.elementFromPoint(press.clientX, press.clientY)?.dispatchEvent(new PointerEvent('pointerdown', press))
    },
    listen,
  )
}
