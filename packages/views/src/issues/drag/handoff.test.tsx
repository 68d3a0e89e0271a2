import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { middleOf, mouse } from '@quorvel/ui/drag/mouse.test-support.ts'
import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { BoardView } from '../board/board-view.tsx'
import { statusGroupId } from '../grouping/group-ids.ts'
import { ListView } from '../list/list-view.tsx'
import { cellId } from '../swimlane/lanes/lane-ids.ts'
import { SwimLaneView } from '../swimlane/swimlane-view.tsx'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import { createFixture } from '../testing/fixture.ts'

const step = (status_key: string, id?: string) => ({
  status_key,
  handler: id ? { type: 'member' as const, id } : { type: 'none' as const },
  instructions: '',
})
const none = { description: '', is_default: false, owner_id: '', project_ids: [] }
const answer = {
  handoff: true,
  handler_type: 'member',
  handler_id: 'member-2',
  previous_assignee_type: '',
  previous_assignee_id: '',
  previous_runs: [],
  brief: '',
}

it.each([
  { viewMode: 'board', view: BoardView, column: statusGroupId('in_review') },
  { viewMode: 'list', view: ListView, column: statusGroupId('in_review') },
  { viewMode: 'swimlane', view: SwimLaneView, column: cellId('project:project-1', 'in_review') },
] as const)('asks before a drop assigns an issue to somebody else ($viewMode)', async ({ viewMode, view, column }) => {
  await page.viewport(1440, 900)
  const fixture = createFixture({
    issues: ['todo', 'in_review'].map((status) => makeIssue({ id: status, status, project_id: 'project-1' })),
    view: { viewMode, swimlaneGrouping: 'project' },
  })
  const { workspace, server } = fixture
  workspace.workflows = [{ ...none, id: 'w', name: 'Review', steps: [step('todo'), step('in_review', 'member-2')] }]
  workspace.projects[0]!.workflow_id = 'w'
  Object.assign(server, { previewWorkflowHandoff: async () => answer })
  await render(
    <div style={{ height: 880 }}>
      <FixtureSurface fixture={fixture} view={view} />
    </div>,
  )
  const find = (selector: string) => document.querySelector(selector)
  await expect.poll(() => find('[data-peek-target=todo]')).not.toBeNull()
  const [from, to] = ['[data-peek-target=todo]', `[data-drop-zone="${column}"]`].map((each) => middleOf(find(each)!))
  await mouse.press(from!)
  await mouse.move(from!, to!)
  await mouse.release(to!)
  await expect.element(page.getByRole('button', { name: 'Move to In review' })).toBeVisible()
  expect(fixture.moves).toEqual([])
  await page.getByRole('button', { name: 'Move to In review' }).click()
  await expect.poll(() => fixture.moves).toMatchObject([{ issueId: 'todo', status: 'in_review' }])
})
