import { isEditableShortcutTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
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

/** Steps through a history of pages. */
interface HistorySteps {
  goBack: () => void
  goForward: () => void
}
const activeTabSteps: HistorySteps = { goBack, goForward }

const stepsByKey: Record<string, keyof HistorySteps> = { ArrowLeft: 'goBack', ArrowRight: 'goForward' }
/** The side buttons of a mouse. The main process doesn't handle them, so each click is handled once. */
const stepsByButton: Record<number, keyof HistorySteps> = { 3: 'goBack', 4: 'goForward' }

function stepByKey(event: KeyboardEvent, steps: HistorySteps): void {
  const step = stepsByKey[event.key]
  if (!step || !(event.metaKey || event.ctrlKey) || event.altKey || event.shiftKey) return
  const [target = event.target] = event.composedPath()
  if (isEditableShortcutTarget(target)) return
  event.preventDefault()
  steps[step]()
}

function stepByButton(event: MouseEvent, steps: HistorySteps): void {
  const step = stepsByButton[event.button]
  if (step) steps[step]()
}

/** Handles the keyboard and mouse shortcuts for back and forward in the whole window, by default for the active tab. */
export function useNavigationInputBindings(steps = activeTabSteps): void {
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => stepByKey(event, steps)
    const onButton = (event: MouseEvent) => stepByButton(event, steps)
    window.addEventListener('keydown', onKey)
    window.addEventListener('mouseup', onButton)
    return () => {
      window.removeEventListener('keydown', onKey)
      window.removeEventListener('mouseup', onButton)
    }
  }, [steps])
}
