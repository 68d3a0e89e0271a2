import '@quorvel/ui/styles.css'
import { projectSidebarSource } from '@quorvel/core/issues/keys.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { DEFAULT_SIDEBAR_PROJECT_SETTINGS } from '@quorvel/core/issues/surface/sidebar/settings.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { FrameHarness, serveFrame } from '@quorvel/views/frame/frame.test-support.tsx'
import { WorkPanel } from '@quorvel/views/frame/panels/work/work-panel.tsx'
import { useNavigationActions } from '@quorvel/views/navigation/navigation-context.tsx'
import { rest, threadTimeOf } from '@quorvel/views/testing/frames.ts'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { figure, median } from './figure.ts'

const uuid = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`
const projects = Array.from({ length: 200 }, (_, n): Project => ({
  id: `p${n}`,
  title: `Project ${n}`,
  workspace_id: 'home',
  status: 'in_progress',
  issue_count: 20,
  done_count: 3,
  created_at: '2026-01-01T00:00:00Z',
}))
const issues = Array.from({ length: 100 }, (_, n) =>
  makeIssue({ id: uuid(n), title: `Issue ${n}`, project_id: `p${Math.floor(n / 5)}` }),
)

it('moves from issue to issue beside 200 projects', { timeout: 120_000 }, async () => {
  const statuses = [{ key: 'todo', name: 'To do', category: 'unstarted' }]
  Object.assign(serveFrame(), {
    listProjects: async () => ({ projects, total: 200 }),
    listIssueStatuses: async () => ({ statuses, total: 1 }),
    listPins: async () => [],
    getIssueViewPreference: async () => ({ scope_type: '', scope_id: null, prefs: {}, updated_at: null }),
    listAgentTaskSnapshot: async () => [],
    listSquads: async () => [],
    listAgents: async () => [],
    listIssueUnread: async () => [],
    listSnoozedInbox: async () => [],
    listIssueTableRows: async ({ query: { scope } }: IssueTablePageRequest) => {
      const listed = issues.filter(({ project_id }) => scope.kind === 'project' && project_id === scope.project_id)
      return { rows: listed.map((issue) => ({ issue })), total: listed.length, next_cursor: null }
    },
  })
  let push = (_path: string) => {}
  function Mover() {
    push = useNavigationActions().push
    return null
  }
  await render(
    <FrameHarness>
      <Mover />
      <div className="flex h-200 w-66 flex-col">
        <WorkPanel />
      </div>
    </FrameHarness>,
  )
  // Wait for the workspace's settings.
  await rest(500)
  useSidebarTreeStore.setState({
    expanded: projects.slice(0, 20).map(({ id }) => projectSidebarSource(id)),
    projectSettings: { ...DEFAULT_SIDEBAR_PROJECT_SETTINGS, showCount: true },
  })
  await expect.poll(() => document.querySelectorAll('[data-issue-id]').length).toBe(100)
  await rest(500)

  const at = () => document.querySelector('[data-testid=window]')?.getAttribute('data-at')
  const timeOfMoves = async () => {
    const times: number[] = []
    for (let n = 0; n < 20; n += 1) {
      const path = `/home/issues/${uuid((n * 7) % 100)}`
      times.push(
        await threadTimeOf(async () => {
          push(path)
          while (at() !== path) await rest(1)
          await rest(30)
        }),
      )
    }
    return median(times)
  }
  const open = await timeOfMoves()
  useSidebarTreeStore.setState({ projectsCollapsed: true, viewsCollapsed: true })
  await rest(500)
  const closed = await timeOfMoves()
  figure('work panel: from issue to issue, 200 projects, 20 of them open', open, 'ms')
  figure('work panel: the same, over closed sections', open - closed, 'ms', 30)
})
