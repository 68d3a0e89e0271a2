export interface Slot {
  /** The top of the item's normal position, without the offset that makes room for the dragged item. */
  top: number
  bottom: number
  /** Where the top of the item is currently visible, including its offset and animations. */
  shown: number
}

export function slotOf(item: HTMLElement): Slot {
  const { top, bottom } = item.getBoundingClientRect()
  const aside = item.style.translate || item.getAnimations().length > 0 ? asideOf(item) : 0
  return { top: top - aside, bottom: bottom - aside, shown: top }
}

/** Returns the vertical part of the element's CSS `translate`, which is "none", "12px" or "0px 12px". */
const asideOf = (item: HTMLElement) => Number.parseFloat(getComputedStyle(item).translate.split(' ')[1] ?? '0')
