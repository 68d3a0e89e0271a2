/** Delays between retries of essential requests. The last one repeats. */
export const RECOVERY_RETRY_DELAYS_MS = [1000, 2000, 5000, 10_000, 30_000]

export interface Tries {
  /** Retries now, or right after the running attempt, and resets the delays. */
  retryNow: () => void
  stop: () => void
}

/** Retries until `attempt` resolves to true, one attempt at a time, and immediately when the network comes back. */
export function keepTrying(attempt: () => Promise<boolean>): Tries {
  let isOver = false
  let isTrying = false
  let isRetryRequested = false
  let failures = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const stop = () => {
    isOver = true
    clearTimeout(timer)
    window.removeEventListener('online', retryNow)
  }
  const tryOnce = async () => {
    clearTimeout(timer)
    isTrying = true
    isRetryRequested = false
    const isSettled = await attempt()
    isTrying = false
    if (isOver) return
    if (isSettled) stop()
    else if (isRetryRequested) void tryOnce()
    else {
      timer = setTimeout(tryOnce, RECOVERY_RETRY_DELAYS_MS[Math.min(failures, RECOVERY_RETRY_DELAYS_MS.length - 1)])
      failures += 1
    }
  }
  function retryNow() {
    if (isOver) return
    failures = 0
    if (isTrying) isRetryRequested = true
    else void tryOnce()
  }

  window.addEventListener('online', retryNow)
  void tryOnce()
  return { retryNow, stop }
}
