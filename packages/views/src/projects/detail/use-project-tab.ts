import { createWorkspaceStore } from '@quorvel/core/platform/workspace-store.ts'
import { issueViewContainerKey, useActiveIssueViewStore } from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useEffect, useState } from 'react'
import { useRestoredViewState, useViewStateWriter } from '../../platform/scroll-restoration.tsx'
import { PROJECT_TABS, type ProjectTab } from './project-header.tsx'

/**
 * The tab with which the next project opens: the last one in use. Activity is not stored, because people open it only to
 * look something up, and a new project has none.
 */
const useLastTabStore = createWorkspaceStore<{ tab: ProjectTab }>(() => ({ tab: 'overview' }), {
  name: 'quorvel_project_tab',
  partialize: ({ tab }) => ({ tab }),
})

/**
 * Returns the selected tab of a project's page, and a function that selects another. The tab is restored when the person
 * returns to the page. Opening a saved view selects the issues tab.
 */
export function useProjectTab(projectId: string): [ProjectTab, (tab: ProjectTab) => void] {
  const container = issueViewContainerKey(useWorkspaceId(), { scope_type: 'project', scope_id: projectId })
  const opened = useActiveIssueViewStore(({ latest }) => (latest?.containerKey === container ? latest : null))
  const restored = useRestoredViewState('project-tab')
  const write = useViewStateWriter()
  const [tab, setTab] = useState<ProjectTab>(() => {
    const last = restored ?? useLastTabStore.getState().tab
    return useActiveIssueViewStore.getState().active[container]
      ? 'issues'
      : (PROJECT_TABS.find((known) => known === last) ?? 'overview')
  })
  const [seen, setSeen] = useState(opened)
  if (seen !== opened) {
    setSeen(opened)
    if (opened?.viewId) setTab('issues')
  }
  useEffect(() => write('project-tab', tab), [write, tab])
  const choose = (next: ProjectTab) => {
    setTab(next)
    if (next !== 'activity') useLastTabStore.setState({ tab: next })
  }
  return [tab, choose]
}
