interface WarmAtIdleOptions {
  /** The maximum wait in milliseconds before the work starts. */
  timeout: number
  /** The delay in browsers without `requestIdleCallback`. */
  delay: number
}

/**
 * Preloads targets one after another while the page is idle. Errors are ignored, because opening the target reports
 * them.
 */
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
