/**
 * Merges calls: the work runs once, right before the next frame. A hidden page paints no frames, so there a timer runs
 * it.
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
    // The window can become hidden while it waits for the frame.
    timer = setTimeout(run, HIDDEN_MS)
    if (typeof document !== 'undefined' && document.visibilityState === 'visible') frame = requestAnimationFrame(run)
  }
  return { ask, cancel }
}

const HIDDEN_MS = 100
