export interface Slot {
  top: number
  bottom: number
}

/** Where an item stands, whatever it has moved aside for the moment. */
export function slotOf(item: HTMLElement): Slot {
  const { top, bottom } = item.getBoundingClientRect()
  const aside = item.style.translate || item.getAnimations().length > 0 ? asideOf(item) : 0
  return { top: top - aside, bottom: bottom - aside }
}

/** "none", "12px" or "0px 12px". */
const asideOf = (item: HTMLElement) => Number.parseFloat(getComputedStyle(item).translate.split(' ')[1] ?? '0')
