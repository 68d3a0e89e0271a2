export interface Slot {
  /** Where the item stands when nothing makes it move aside. */
  top: number
  bottom: number
  /** Where its top is seen at this moment. */
  shown: number
}

export function slotOf(item: HTMLElement): Slot {
  const { top, bottom } = item.getBoundingClientRect()
  const aside = item.style.translate || item.getAnimations().length > 0 ? asideOf(item) : 0
  return { top: top - aside, bottom: bottom - aside, shown: top }
}

/** "none", "12px" or "0px 12px". */
const asideOf = (item: HTMLElement) => Number.parseFloat(getComputedStyle(item).translate.split(' ')[1] ?? '0')
