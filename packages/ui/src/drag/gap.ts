import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '../lib/motion.ts'
import { itemId, zoneId, type Surroundings } from './marks.ts'
import { slotOf, type Slot } from './slots.ts'

/** Opens a gap where the dragged item would land. What makes room for it, or closes up behind it, glides. */
export function createGap(around: Surroundings, draggedId: string) {
  let aside = new Set<HTMLElement>()

  const zonesOf = (over: string | null) =>
    new Set([
      around.zoneOf(around.find(draggedId)),
      around.zones().find((zone) => zoneId(zone) === over) ?? (over === null ? null : around.zoneOf(around.find(over))),
    ])
  const itemsBy = (over: string | null) => [
    ...new Set([...aside, ...[...zonesOf(over)].flatMap((zone) => (zone ? around.targetsIn(zone) : []))]),
  ]

  return {
    /** `change` draws the page anew. Null closes the gap. */
    move(over: string | null, change: () => void) {
      const seen = new Map(itemsBy(over).map((item) => [item, item.getBoundingClientRect().top]))
      change()
      const slots = new Map(itemsBy(over).map((item) => [item, slotOf(item)]))
      const moves = over === null ? new Map<HTMLElement, number>() : makeRoom(around, draggedId, over, slots)
      const still = prefersReducedMotion()
      aside = new Set(moves.keys())
      for (const [item, { top }] of slots) {
        const to = moves.get(item) ?? 0
        const from = (seen.get(item) ?? top + to) - top
        item.style.translate = to === 0 ? '' : `0 ${to}px`
        if (still || Math.abs(from - to) < 1) continue
        item.animate(
          { translate: [`0 ${from}px`, `0 ${to}px`] },
          { duration: UI_MOTION_DURATION.fast * 1000, easing: UI_EASE_OUT_CSS },
        )
      }
    },
  }
}

/** How far each item moves so that the dragged one fits where it is held: those between its slot and the target, and itself. */
function makeRoom(around: Surroundings, draggedId: string, over: string, slots: ReadonlyMap<HTMLElement, Slot>) {
  const moves = new Map<HTMLElement, number>()
  const zone = around.zoneOf(around.find(draggedId))
  if (!zone) return moves
  const items = around.targetsIn(zone)
  const from = items.findIndex((item) => itemId(item) === draggedId)
  const to = over === zoneId(zone) ? items.length - 1 : items.findIndex((item) => itemId(item) === over)
  if (from === -1 || to === -1 || from === to) return moves
  const [slot, end] = [slots.get(items[from]!)!, slots.get(items[to]!)!]
  const beside = slots.get(items[from + Math.sign(to - from)]!)!
  const room = to > from ? slot.top - beside.top : slot.bottom - beside.bottom
  for (const item of items.slice(Math.min(from, to), Math.max(from, to) + 1)) moves.set(item, room)
  return moves.set(items[from]!, to > from ? end.bottom - slot.bottom : end.top - slot.top)
}
