/** For benches, which run in a browser's page. */
export const frame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

export const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** From 0 to 1 and back while a part goes from 0 to 1, as a hand does it: fastest in the middle of each way. */
export const toAndFro = (part: number) => 0.5 - Math.cos(part * Math.PI * 2) / 2

/** How long it takes until what follows from an act has been painted, in ms. */
export async function drawn(act: () => void = () => {}): Promise<number> {
  const before = performance.now()
  act()
  await frame()
  await rest(0)
  return performance.now() - before
}

/** How long the page's thread is busy until some work is over, in ms. Waiting, for a frame or for an answer, doesn't count. */
export async function threadTimeOf(work: () => Promise<unknown>): Promise<number> {
  const { port1, port2 } = new MessageChannel()
  let [busy, last] = [0, performance.now()]
  const look = () => {
    const now = performance.now()
    // A message that is passed around an idle thread is back much sooner.
    if (now - last > 0.3) busy += now - last
    last = now
  }
  port1.addEventListener('message', () => {
    look()
    port2.postMessage(null)
  })
  port1.start()
  port2.postMessage(null)
  await work()
  look()
  port1.close()
  return busy
}

export interface Frames {
  /** What share of them, from 0 to 1, takes over 20 ms. */
  slow: number
  /** 95 of 100 take no longer than this, in ms. */
  percentile95: number
}

/** How frames follow each other while something happens in each. */
export async function framesOf(count: number, act: (index: number) => void = () => {}): Promise<Frames> {
  const times: number[] = []
  let before = await frame()
  for (let index = 0; index < count; index += 1) {
    act(index)
    const now = await frame()
    times.push(now - before)
    before = now
  }
  return {
    slow: times.filter((time) => time > 20).length / count,
    percentile95: times.toSorted((one, other) => one - other)[Math.ceil(count * 0.95) - 1]!,
  }
}

export const slowFramesOf = async (...run: Parameters<typeof framesOf>): Promise<number> =>
  (await framesOf(...run)).slow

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
