import { isLocalSearchReady } from './local-index.ts'

const TYPING_PAUSE_MS = 300

/** The page's own index answers at once and without a request; only the server is spared searches for half a word. */
export const typingPause = (): number => (isLocalSearchReady() ? 0 : TYPING_PAUSE_MS)

/** Runs a search after a delay. The returned function ends it: the search must report nothing once its signal is aborted. */
export function searchLater(search: (signal: AbortSignal) => Promise<void>, delay = TYPING_PAUSE_MS): () => void {
  const handle = new AbortController()
  const timer = setTimeout(() => void search(handle.signal), delay)
  return () => {
    clearTimeout(timer)
    handle.abort()
  }
}
