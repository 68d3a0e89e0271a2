export type PanelSide = 'top' | 'bottom'

/** Between the panel and its trigger. */
const GAP = 6
/** That the panel keeps from the window's edges. */
const MARGIN = 8

interface Size {
  width: number
  height: number
}

export interface PanelPlace {
  side: PanelSide
  /** Where the panel's edge on the trigger's side lies, from that edge of the window. */
  offset: number
  left: number
  /** How high the panel can be there. */
  room: number
}

/** Changes the side only when the panel has no room on its own and finds more on the other. */
export function placePanel(trigger: DOMRectReadOnly, panel: Size, viewport: Size, current: PanelSide): PanelPlace {
  const offsets = { top: viewport.height - trigger.top + GAP, bottom: trigger.bottom + GAP }
  const roomOn = (side: PanelSide) => Math.max(0, Math.floor(viewport.height - offsets[side] - MARGIN))
  const other = current === 'top' ? 'bottom' : 'top'
  // A panel that is cut off is exactly as high as its room.
  const side = panel.height >= roomOn(current) && roomOn(other) > roomOn(current) ? other : current
  const left = Math.max(MARGIN, Math.min(trigger.left, viewport.width - MARGIN - panel.width))
  return { side, offset: offsets[side], left, room: roomOn(side) }
}
