/** On the last row of the message list. */
export const LIVE_END_ROW_ATTR = 'data-live-end-row'

/** On the element below the last row, where the list ends. */
export const LIVE_END_ATTR = 'data-live-end'

/**
 * Scrolls to the end if the last row is rendered. The virtual list could do it too, but it repeats a jump when its rows change soon after,
 * also if the reader has scrolled away meanwhile.
 */
export function scrollToRenderedEnd(scroller: HTMLElement | null): boolean {
  const end = scroller?.querySelector(`[${LIVE_END_ROW_ATTR}]`) && scroller.querySelector(`[${LIVE_END_ATTR}]`)
  end?.scrollIntoView({ block: 'end', container: 'nearest' } as ScrollIntoViewOptions)
  return Boolean(end)
}

/** Scroll offsets can be fractions of a pixel, so less than one counts as none. */
export function distanceFromBottom({ scrollHeight, scrollTop, clientHeight }: HTMLElement): number {
  const distance = scrollHeight - scrollTop - clientHeight
  return distance < 1 ? 0 : distance
}

export const isAtLiveEnd = (scroller: HTMLElement): boolean => distanceFromBottom(scroller) <= 1

/** Whether any part of the last row is within the visible area. */
export function isShowingLiveEndRow(scroller: HTMLElement): boolean {
  const row = scroller.querySelector(`[${LIVE_END_ROW_ATTR}]`)
  if (!row) return false
  const [view, place] = [scroller.getBoundingClientRect(), row.getBoundingClientRect()]
  return place.bottom > view.top && place.top < view.bottom
}
