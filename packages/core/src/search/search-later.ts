import { isLocalSearchReady } from './local-index.ts'

const TYPING_PAUSE_MS = 300

/** No delay for the local index. It only reduces requests to the server while the user types. */
export const typingPause = (): number => (isLocalSearchReady() ? 0 : TYPING_PAUSE_MS)

/**
 * Runs a search after a delay. Returns a function that cancels it. The search must ignore its result once the signal is
 * aborted.
 */
export function searchLater(search: (signal: AbortSignal) => Promise<void>, delay = TYPING_PAUSE_MS): () => void {
  const handle = new AbortController()
  const timer = setTimeout(() => void search(handle.signal), delay)
  return () => {
    clearTimeout(timer)
    handle.abort()
  }
}
