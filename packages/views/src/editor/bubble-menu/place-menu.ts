const GAP = 8

interface Size {
  width: number
  height: number
}

const overlap = (one: DOMRectReadOnly, other: DOMRectReadOnly): DOMRectReadOnly | undefined => {
  const [left, top] = [Math.max(one.left, other.left), Math.max(one.top, other.top)]
  const [right, bottom] = [Math.min(one.right, other.right), Math.min(one.bottom, other.bottom)]
  return right < left || bottom < top ? undefined : new DOMRect(left, top, right - left, bottom - top)
}

/**
 * Returns a position above the selection or, if there is no space, below it, and always inside the window. Returns
 * undefined if the selection is scrolled out of view. `areas` are the visible areas of the text's scroll containers.
 */
export function placeMenu(
  selection: DOMRectReadOnly,
  menu: Size,
  viewport: Size,
  areas: readonly DOMRectReadOnly[],
): { left: number; top: number } | undefined {
  const page = new DOMRect(0, 0, viewport.width, viewport.height)
  const sight = areas.reduce<DOMRectReadOnly | undefined>((rest, area) => rest && overlap(rest, area), page)
  const seen = sight && overlap(sight, selection)
  if (!seen) return undefined
  // Avoids covering the panels beside the text if there is enough space.
  const room = sight.width >= menu.width + 2 * GAP ? sight : page
  const above = seen.top - GAP - menu.height
  const below = seen.bottom + GAP
  const lowest = viewport.height - GAP - menu.height
  const middle = (seen.left + seen.right - menu.width) / 2
  return {
    left: Math.max(room.left + GAP, Math.min(middle, room.right - GAP - menu.width)),
    top: above >= GAP ? above : below <= lowest ? below : GAP,
  }
}
