export type HistoryDirection = 'back' | 'forward'

const MAX_HISTORY_MENU_ITEMS = 12

/** Returns the history indices before or after the current one, nearest first. */
export function historyIndicesForMenu(mode: HistoryDirection, currentIndex: number, historyLength: number): number[] {
  const step = mode === 'back' ? -1 : 1
  const available = mode === 'back' ? currentIndex : historyLength - 1 - currentIndex
  const length = Math.max(0, Math.min(available, MAX_HISTORY_MENU_ITEMS))
  return Array.from({ length }, (_, distance) => currentIndex + step * (distance + 1))
}
