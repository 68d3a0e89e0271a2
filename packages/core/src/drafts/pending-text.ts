const reports = new Set<() => void>()

/**
 * Registers an editor that reports typed text with a delay. `report` must report it immediately, and is called when the
 * page is about to lose its window, workspace or session. Returns a function that removes the registration.
 */
export function registerPendingText(report: () => void): () => void {
  reports.add(report)
  return () => void reports.delete(report)
}

/** Makes all editors report typed text immediately. Call it while the page still has its workspace and session. */
export function reportPendingText(): void {
  for (const report of reports) report()
}

if (typeof window !== 'undefined') {
  // The capture phase comes before the listeners that save the draft stores at the same events. The stores must already
  // have the text by then.
  window.addEventListener('pagehide', reportPendingText, true)
  document.addEventListener('visibilitychange', reportPendingText, true)
}
