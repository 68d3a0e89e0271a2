/**
 * Collects calls: however often it is asked, the work runs once, right before the next frame is drawn. A hidden page draws none, so
 * there it runs soon.
 */
export function onceAFrame(work: () => void): { ask: () => void; cancel: () => void } {
  let frame: number | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => {
    if (frame !== undefined) cancelAnimationFrame(frame)
    clearTimeout(timer)
    frame = timer = undefined
  }
  const run = () => {
    cancel()
    work()
  }
  const ask = () => {
    if (timer !== undefined) return
    // A window can be hidden while it waits for its frame.
    timer = setTimeout(run, HIDDEN_MS)
    if (typeof document !== 'undefined' && document.visibilityState === 'visible') frame = requestAnimationFrame(run)
  }
  return { ask, cancel }
}

const HIDDEN_MS = 100
