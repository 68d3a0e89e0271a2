/**
 * Runs `read` immediately and after changes to the target's text or nodes, at most once per interval. The first change after a pause is
 * read before the next paint. Returns the function that stops it.
 */
export function watchDom(target: Element, read: () => void, interval = 200): () => void {
  let lastRun = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  const run = () => {
    timer = undefined
    lastRun = performance.now()
    read()
  }
  const observer = new MutationObserver(() => {
    if (timer !== undefined) return
    const wait = interval - (performance.now() - lastRun)
    if (wait <= 0) run()
    else timer = setTimeout(run, wait)
  })
  run()
  observer.observe(target, { childList: true, characterData: true, subtree: true })
  return () => {
    observer.disconnect()
    clearTimeout(timer)
  }
}
