/**
 * Creates a timer that several listeners share. The returned function adds a listener, which is then called every
 * `periodMs`, and returns a function that removes it. The timer only runs while there are listeners.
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
