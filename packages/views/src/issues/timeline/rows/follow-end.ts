const ownMoves = ['wheel', 'touchstart', 'pointerdown', 'keydown'] as const

/** Keeps the end of a page in sight while it grows, until the person moves it themselves. */
export function followEnd(scroller: HTMLElement): () => void {
  const toEnd = () => scroller.scrollTo({ top: scroller.scrollHeight })
  const growth = new ResizeObserver(toEnd)
  const stop = () => {
    growth.disconnect()
    for (const type of ownMoves) scroller.removeEventListener(type, stop)
  }
  for (const content of scroller.children) growth.observe(content)
  for (const type of ownMoves) scroller.addEventListener(type, stop, { passive: true })
  toEnd()
  return stop
}
