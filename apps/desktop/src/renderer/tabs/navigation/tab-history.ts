import { SHORTCUT_ACTIONS } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isEditableShortcutTarget, isShortcutRecorderTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useMemo } from 'react'
import {
  useActiveBrowsingHistory,
  useActiveBrowsingHistoryTitles,
  useActiveTabHistory,
  useTabStore,
} from '../store/tab-store.ts'
import { browsingHistoryKeyForUrl } from '../store/tab-url-identity.ts'

// These functions read the store when called, so they always affect the tab that is active then.
const goBack = () => useTabStore.getState().goBack()
const goForward = () => useTabStore.getState().goForward()
const goToHistoryIndex = (index: number) => useTabStore.getState().goToHistoryIndex(index)

/** The active tab's history, and the pages visited in any tab of the workspace. */
export function useTabHistory() {
  const { historyIndex, historyLength, historyEntries } = useActiveTabHistory()
  const urls = useActiveBrowsingHistory()
  const titles = useActiveBrowsingHistoryTitles()
  const browsingHistory = useMemo(
    () => urls.map((url) => ({ url, title: titles[browsingHistoryKeyForUrl(url)] })),
    [urls, titles],
  )
  return {
    historyEntries,
    historyIndex,
    canGoBack: historyIndex > 0,
    canGoForward: historyIndex < historyLength - 1,
    browsingHistory,
    goBack,
    goForward,
    goToHistoryIndex,
  }
}

const stepsByKey: Record<string, () => void> = { ArrowLeft: goBack, ArrowRight: goForward }
/** The side buttons of a mouse. The main process doesn't handle them, so each click is handled once. */
const stepsByButton: Record<number, () => void> = { 3: goBack, 4: goForward }

/** Whether the keys are assigned to another action, or are being recorded as its shortcut. */
const isOwnShortcut = (event: KeyboardEvent): boolean =>
  isShortcutRecorderTarget(event.target) ||
  SHORTCUT_ACTIONS.some(({ id }) => shortcutMatchesEvent(getShortcut(id), event))

function stepByKey(event: KeyboardEvent): void {
  const step = stepsByKey[event.key]
  if (!step || !(event.metaKey || event.ctrlKey) || event.altKey || event.shiftKey) return
  const [target = event.target] = event.composedPath()
  if (isEditableShortcutTarget(target) || isOwnShortcut(event)) return
  event.preventDefault()
  // Otherwise a focused control that uses arrow keys, such as a tab list, would also handle the key.
  event.stopPropagation()
  step()
}

const stepByButton = (event: MouseEvent): void => stepsByButton[event.button]?.()

/** Handles the keyboard and mouse shortcuts for back and forward in the whole window. */
export function useNavigationInputBindings(): void {
  useEffect(() => {
    window.addEventListener('keydown', stepByKey, true)
    window.addEventListener('mouseup', stepByButton)
    return () => {
      window.removeEventListener('keydown', stepByKey, true)
      window.removeEventListener('mouseup', stepByButton)
    }
  }, [])
}
