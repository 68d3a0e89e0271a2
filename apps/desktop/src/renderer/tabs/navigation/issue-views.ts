import { useActiveIssueViewStore } from '@quorvel/core/paths/active-issue-view.ts'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'

type OpenViews = ReturnType<typeof useActiveIssueViewStore.getState>['active']

let stop: (() => void) | undefined

/**
 * Gives each tab its own selected views. They are saved when the tab is left and restored before the next tab's
 * page renders. Returns a function that stops this. Repeated calls share one subscription.
 */
export function initIssueViewTabs(): () => void {
  if (stop) return stop
  const parked = new Map<string, OpenViews>()
  let shown = getActiveTab(useTabStore.getState())?.id
  const unsubscribe = useTabStore.subscribe((state) => {
    const next = getActiveTab(state)?.id
    if (next === shown) return
    if (shown !== undefined) parked.set(shown, useActiveIssueViewStore.getState().active)
    shown = next
    const open = new Set(Object.values(state.byWorkspace).flatMap((group) => group.tabs.map((tab) => tab.id)))
    for (const id of parked.keys()) if (!open.has(id)) parked.delete(id)
    useActiveIssueViewStore.setState({ active: parked.get(next ?? '') ?? {} })
  })
  stop = () => {
    unsubscribe()
    stop = undefined
  }
  return stop
}
