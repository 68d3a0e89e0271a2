const running = new Set<Promise<unknown>>()

/** How long closing a window may wait for the server. */
const RESPONSE_LIMIT_MS = 3000
/** The time in which the page stores what a response means, or sends the request that follows it. */
const FOLLOW_UP_MS = 100

/** Registers a request that changes something on the server. */
export function addRunningWrite(request: Promise<unknown>): void {
  running.add(request)
  const remove = () => setTimeout(() => running.delete(request), FOLLOW_UP_MS)
  request.then(remove, remove)
}

/**
 * Calls `goOn` once the server has responded to all changes, so that the page can store the results before it closes.
 * Returns false if there is nothing to wait for. Requests that take too long are forgotten.
 */
export function waitForRunningWrites(goOn: () => void): boolean {
  if (running.size === 0) return false
  const startedAt = Date.now()
  const timer = setInterval(() => {
    if (running.size > 0 && Date.now() - startedAt < RESPONSE_LIMIT_MS) return
    clearInterval(timer)
    running.clear()
    goOn()
  }, 20)
  return true
}
