export interface Slot {
  /** The item's position without any offset. */
  top: number
  bottom: number
  /** The currently visible position of its top, including animations. */
  shown: number
}

export function slotOf(item: HTMLElement): Slot {
  const { top, bottom } = item.getBoundingClientRect()
  const aside = item.style.translate || item.getAnimations().length > 0 ? asideOf(item) : 0
  return { top: top - aside, bottom: bottom - aside, shown: top }
}

/** Parses "none", "12px" or "0px 12px". */
const asideOf = (item: HTMLElement) => Number.parseFloat(getComputedStyle(item).translate.split(' ')[1] ?? '0')
