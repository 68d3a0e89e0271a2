/**
 * Runs Electron's own installer, and ends its download when nothing has arrived for a minute, or for the given number
 * of milliseconds. A slow download may take as long as it needs.
 */
const limit = Number(process.argv[2] ?? 60_000)

const download = globalThis.fetch
globalThis.fetch = async (address, options) => {
  const stalled = new AbortController()
  const timer = setTimeout(() => {
    stalled.abort(new Error(`The download has stopped: nothing arrived for ${limit / 1000} seconds.`))
  }, limit)
  try {
    const response = await download(address, { ...options, signal: stalled.signal })
    /** @type {TransformStream<Uint8Array, Uint8Array>} */
    const watch = new TransformStream({
      transform(part, next) {
        timer.refresh()
        next.enqueue(part)
      },
      flush: () => clearTimeout(timer),
    })
    return Object.defineProperty(response, 'body', { value: response.body?.pipeThrough(watch) })
  } catch (error) {
    clearTimeout(timer)
    // Only the innermost cause says what went wrong, such as a refused connection, and the installer doesn't print it.
    let reason = error
    while (reason instanceof Error && reason.cause) reason = reason.cause
    throw reason
  }
}

// @ts-expect-error Electron has no types for its installer.
await import('../node_modules/electron/install.js')
