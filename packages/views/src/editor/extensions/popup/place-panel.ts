export type PanelSide = 'top' | 'bottom'

/** The distance between the panel and its trigger. */
const GAP = 6
/** The minimum distance from the window's edges. */
const MARGIN = 8

interface Size {
  width: number
  height: number
}

export interface PanelPlace {
  side: PanelSide
  /** The distance between the panel's edge next to the trigger and the window's edge on that side. */
  offset: number
  left: number
  /** The maximum height of the panel on this side. */
  room: number
}

/** Keeps the current side unless the panel doesn't fit there and the other side has more space. */
export function placePanel(trigger: DOMRectReadOnly, panel: Size, viewport: Size, current: PanelSide): PanelPlace {
  const offsets = { top: viewport.height - trigger.top + GAP, bottom: trigger.bottom + GAP }
  const roomOn = (side: PanelSide) => Math.max(0, Math.floor(viewport.height - offsets[side] - MARGIN))
  const other = current === 'top' ? 'bottom' : 'top'
  // The height of a panel that is cut off equals the available space, hence ">=".
  const side = panel.height >= roomOn(current) && roomOn(other) > roomOn(current) ? other : current
  const left = Math.max(MARGIN, Math.min(trigger.left, viewport.width - MARGIN - panel.width))
  return { side, offset: offsets[side], left, room: roomOn(side) }
}
