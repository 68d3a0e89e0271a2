/** The attribute that marks the last row of the message list. */
export const LIVE_END_ROW_ATTR = 'data-live-end-row'

/** The attribute that marks the element below the last row, at the end of the list. */
export const LIVE_END_ATTR = 'data-live-end'

/**
 * Scrolls to the end of the list if the last row is rendered, and returns whether it is. The virtual list's own
 * function isn't used, because it scrolls again if rows change soon afterwards, even if the user has scrolled away in
 * the meantime.
 */
export function scrollToRenderedEnd(scroller: HTMLElement | null): boolean {
  const end = scroller?.querySelector(`[${LIVE_END_ROW_ATTR}]`) && scroller.querySelector(`[${LIVE_END_ATTR}]`)
  end?.scrollIntoView({ block: 'end', container: 'nearest' } as ScrollIntoViewOptions)
  return Boolean(end)
}

/**
 * Returns the distance in pixels between the visible area and the end of the list. Less than one pixel counts as 0,
 * because scroll positions can be fractions.
 */
export function distanceFromBottom({ scrollHeight, scrollTop, clientHeight }: HTMLElement): number {
  const distance = scrollHeight - scrollTop - clientHeight
  return distance < 1 ? 0 : distance
}

/** Whether any part of the last row is within the visible area. */
export function isShowingLiveEndRow(scroller: HTMLElement): boolean {
  const row = scroller.querySelector(`[${LIVE_END_ROW_ATTR}]`)
  if (!row) return false
  const [view, place] = [scroller.getBoundingClientRect(), row.getBoundingClientRect()]
  return place.bottom > view.top && place.top < view.bottom
}
