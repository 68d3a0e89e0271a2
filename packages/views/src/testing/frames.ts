/** For benches, which run in a browser's page. */
export const frame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

/** What share of frames, from 0 to 1, takes over 20 ms while something happens in each. */
export async function slowFramesOf(count: number, act: (index: number) => void = () => {}): Promise<number> {
  let [slow, before] = [0, await frame()]
  for (let index = 0; index < count; index += 1) {
    act(index)
    // One after the other is the point.
    // oxlint-disable-next-line no-await-in-loop
    const now = await frame()
    if (now - before > 20) slow += 1
    before = now
  }
  return slow / count
}

/** The same while the page's list is scrolled from its top to its end and back. */
export function slowFramesOfScroll(place: ParentNode, count: number, act: (index: number) => void = () => {}) {
  const scroller = place.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  const end = scroller.scrollHeight - scroller.clientHeight
  if (scroller.clientHeight > innerHeight)
    throw new Error('The list has no height of its own: is the style sheet there?')
  return slowFramesOf(count, (index) => {
    const way = (index + 1) / count
    scroller.scrollTop = end * (way < 0.5 ? way * 2 : 2 - way * 2)
    act(index)
  })
}
