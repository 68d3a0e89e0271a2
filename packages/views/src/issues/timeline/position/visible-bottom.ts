/** The bottom of the area of a timeline's scroll container that the comment box and the inbox's bar leave free, in viewport coordinates. */
export function visibleBottom(scroller: HTMLElement): number {
  const { bottom } = scroller.getBoundingClientRect()
  const dock = scroller.querySelector('[data-composer-dock]')
  const bar = dock?.querySelector('[data-inbox-bar]')
  const free = Math.min(bottom, dock?.getBoundingClientRect().bottom ?? bottom)
  return free - (bar ? bar.getBoundingClientRect().height + 12 : 0)
}
