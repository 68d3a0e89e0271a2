const reports = new Set<() => void>()

/**
 * Editors report typed text with a delay. `report` must do it at once, because the page is about to lose its window, workspace or session.
 * Returns the function that removes it.
 */
export function registerPendingText(report: () => void): () => void {
  reports.add(report)
  return () => void reports.delete(report)
}

/** Makes all editors report their text. Call it while the page still has its workspace and session. */
export function reportPendingText(): void {
  for (const report of reports) report()
}

if (typeof window !== 'undefined') {
  // In the capture phase, because the draft stores are saved at the same events and must already have the text.
  window.addEventListener('pagehide', reportPendingText, true)
  document.addEventListener('visibilitychange', reportPendingText, true)
}
