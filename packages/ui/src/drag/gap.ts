import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '../lib/motion.ts'
import { itemId, zoneId, type Surroundings } from './marks.ts'
import { slotOf, type Slot } from './slots.ts'

type Slots = ReadonlyMap<HTMLElement, Slot>

/** Opens a gap where the dragged item would be dropped. Other items are animated to their new positions. */
export function createGap(around: Surroundings, draggedId: string) {
  let aside = new Map<HTMLElement, number>()
  /**
   * The zone in which the dragged item was last rendered, and the height of its gap. A virtual list unmounts the item
   * when it is far away.
   */
  let last: { zone: string; room: number } | undefined

  const slotsBy = (over: string | null): Slots => {
    const zones = new Set([around.zoneOf(around.find(draggedId)), around.zoneNamed(over)])
    const items = [...zones].flatMap((zone) => (zone ? around.targetsIn(zone) : []))
    return new Map([...aside.keys(), ...items].map((item) => [item, slotOf(item)]))
  }

  /**
   * Returns by how many pixels each item must move: the items between the dragged one and the target, and the dragged
   * one itself.
   */
  const makeRoom = (over: string, slots: Slots) => {
    const zone = around.zoneNamed(over)
    const items = zone ? around.targetsIn(zone) : []
    const from = items.findIndex((item) => itemId(item) === draggedId)
    const to = over === (zone && zoneId(zone)) ? items.length - 1 : items.findIndex((item) => itemId(item) === over)
    const stay = new Map<HTMLElement, number>()
    if (!zone || to === -1 || from === to) return stay
    if (from === -1) {
      if (last?.zone !== zoneId(zone) || around.find(draggedId)) return stay
      const { room } = last
      return new Map((room < 0 ? items.slice(0, to + 1) : items.slice(to)).map((item) => [item, room]))
    }
    const [slot, end] = [slots.get(items[from]!)!, slots.get(items[to]!)!]
    const beside = slots.get(items[from + Math.sign(to - from)]!)!
    const room = to > from ? slot.top - beside.top : slot.bottom - beside.bottom
    last = { zone: zoneId(zone), room }
    const between = items.slice(Math.min(from, to), Math.max(from, to) + 1)
    return new Map(between.map((item) => [item, room])).set(
      items[from]!,
      to > from ? end.bottom - slot.bottom : end.top - slot.top,
    )
  }

  const place = (moves: ReadonlyMap<HTMLElement, number>, seen: Slots, slots: Slots) => {
    const isStill = prefersReducedMotion()
    for (const [item, { top }] of slots) {
      const to = moves.get(item) ?? 0
      const from = (seen.get(item)?.shown ?? top + to) - top
      item.style.translate = to === 0 ? '' : `0 ${to}px`
      if (isStill || Math.abs(from - to) < 1) continue
      item.animate(
        { translate: [`0 ${from}px`, `0 ${to}px`] },
        { duration: UI_MOTION_DURATION.fast * 1000, easing: UI_EASE_OUT_CSS },
      )
    }
  }

  return {
    /** Moves the gap to a new target. `change` must update the DOM synchronously. */
    open(over: string | null, change: () => void) {
      const seen = slotsBy(over)
      change()
      const slots = slotsBy(over)
      aside = over === null ? new Map() : makeRoom(over, slots)
      place(aside, seen, slots)
    },
    close(over: string | null, change: () => void) {
      const seen = new Map(slotsBy(over))
      change()
      // The dropped item isn't animated, because the copy needs its final position.
      const dropped = around.find(draggedId)
      const slots = slotsBy(over)
      if (dropped) {
        seen.delete(dropped)
        for (const glide of dropped.getAnimations()) glide.cancel()
      }
      place(new Map(), seen, slots)
    },
  }
}
