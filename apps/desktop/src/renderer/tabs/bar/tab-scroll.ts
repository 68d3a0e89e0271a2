/** The width of the fade at the strip's edges. Tabs that are scrolled into view keep this distance. */
export const TAB_SCROLL_FADE_SIZE = 24

/** Returns the scroll position at which the tab is not covered by a fading edge. */
export function getTabScrollTarget(scroller: HTMLElement, tab: HTMLElement): number {
  const position = scroller.scrollLeft
  const furthest = Math.max(0, scroller.scrollWidth - scroller.clientWidth)
  const box = scroller.getBoundingClientRect()
  const { left, right } = tab.getBoundingClientRect()
  const start = box.left + (position > 1 ? TAB_SCROLL_FADE_SIZE : 0)
  const end = box.right - (position < furthest - 1 ? TAB_SCROLL_FADE_SIZE : 0)
  if (left < start) return Math.max(0, position - (start - left))
  return right > end ? Math.min(furthest, position + (right - end)) : position
}

export const getTabElement = (scroller: HTMLElement, tabId: string): HTMLElement | null =>
  scroller.querySelector<HTMLElement>(`[data-tab-id="${CSS.escape(tabId)}"]`)

/** Scrolls to the active tab if `tabId` is omitted. */
export function keepTabVisible(
  scroller: HTMLElement | null,
  tabId?: string,
  behavior: 'auto' | 'smooth' = 'auto',
): void {
  const tab =
    scroller &&
    (tabId === undefined
      ? scroller.querySelector<HTMLElement>('[data-tab-frame][data-active=true]')
      : getTabElement(scroller, tabId))
  if (!tab) return
  const left = getTabScrollTarget(scroller, tab)
  if (Math.abs(left - scroller.scrollLeft) <= 1) return
  if (behavior === 'smooth') scroller.scrollTo({ left, behavior })
  else scroller.scrollLeft = left
}
