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
  const start = () => void run()
  const hasIdle = typeof requestIdleCallback === 'function'
  const handle = hasIdle ? requestIdleCallback(start, { timeout }) : setTimeout(start, delay)
  return () => {
    isOver = true
    if (hasIdle) cancelIdleCallback(handle as number)
    else clearTimeout(handle)
  }
}
