interface WarmAtIdleOptions {
  /** The work begins at the latest after this time, in milliseconds. */
  timeout: number
  /** The delay where the browser can't tell when it is idle. */
  delay: number
}

/** Loads one target after the other as soon as the page has nothing else to do. Failures are left to whoever opens the target. */
export function warmAtIdle<Target>(
  targets: readonly Target[],
  warm: (target: Target) => Promise<unknown>,
  { timeout, delay }: WarmAtIdleOptions,
): () => void {
  if (targets.length === 0) return () => {}
  let isOver = false
  const run = async () => {
    for (const target of targets) {
      if (isOver) return
      await warm(target).catch(() => {})
    }
  }
  const cancel = atIdle(() => void run(), { timeout, delay })
  return () => {
    isOver = true
    cancel()
  }
}

function atIdle(start: () => void, { timeout, delay }: WarmAtIdleOptions): () => void {
  if (typeof requestIdleCallback === 'function') {
    const handle = requestIdleCallback(start, { timeout })
    return () => cancelIdleCallback(handle)
  }
  const timer = setTimeout(start, delay)
  return () => clearTimeout(timer)
}
