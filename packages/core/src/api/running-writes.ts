const running = new Set<Promise<unknown>>()

/** How long closing a window may wait for the server. */
const RESPONSE_LIMIT_MS = 3000

/** Registers work for which closing the window should wait, such as a request that changes something on the server. */
export function addRunningWrite(request: Promise<unknown>): void {
  running.add(request)
  const remove = () => running.delete(request)
  request.then(remove, remove)
}

async function writesToEnd(): Promise<void> {
  while (running.size > 0) {
    await Promise.allSettled(running)
    // Gives the page time to store the responses or to send follow-up requests.
    await new Promise((resolve) => setTimeout(resolve))
  }
}

/**
 * Calls `goOn` once the server has responded to all changes, so that the page can store the results before it closes.
 * Returns false if there is nothing to wait for. Requests that take too long are forgotten.
 */
export function waitForRunningWrites(goOn: () => void): boolean {
  if (running.size === 0) return false
  const limit = new Promise((resolve) => setTimeout(resolve, RESPONSE_LIMIT_MS))
  void Promise.race([writesToEnd(), limit]).then(() => {
    running.clear()
    goOn()
  })
  return true
}
