export const frame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

export const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Eases from 0 to 1 and back while `part` goes from 0 to 1, like a hand movement. */
export const toAndFro = (part: number) => 0.5 - Math.cos(part * Math.PI * 2) / 2

/** The time from an action until its result has been painted, in ms. */
export async function drawn(act: () => void = () => {}): Promise<number> {
  const before = performance.now()
  act()
  await frame()
  await rest(0)
  return performance.now() - before
}

/** How long the main thread is busy during some work, in ms. Waiting for frames or responses doesn't count. */
export async function threadTimeOf(work: () => Promise<unknown>): Promise<number> {
  const { port1, port2 } = new MessageChannel()
  let [busy, last] = [0, performance.now()]
  const look = () => {
    const now = performance.now()
    // On an idle thread the message returns much sooner.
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
  /** The share of frames that take over 20 ms, from 0 to 1. */
  slow: number
  /** The 95th percentile of the frame times, in ms. */
  percentile95: number
}

/** Measures frame times while `act` runs in each frame. */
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

/** Measures frame times while the page's list scrolls from top to end and back. */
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
