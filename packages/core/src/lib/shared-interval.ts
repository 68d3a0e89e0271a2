/**
 * Returns a function that subscribes to a regular call and returns its unsubscribe function. All listeners share one
 * timer, which only runs while there are any.
 */
export function createSharedInterval(periodMs: number): (listener: () => void) => () => void {
  const listeners = new Set<() => void>()
  let timer: ReturnType<typeof setInterval> | undefined
  return (listener) => {
    listeners.add(listener)
    timer ??= setInterval(() => {
      for (const listen of listeners) listen()
    }, periodMs)
    return () => {
      listeners.delete(listener)
      if (listeners.size > 0) return
      clearInterval(timer)
      timer = undefined
    }
  }
}
