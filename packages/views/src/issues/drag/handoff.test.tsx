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
import { makeWorkflow } from '../testing/fixture-workspace.ts'
import { createFixture } from '../testing/fixture.ts'

const reviewer = { type: 'member', id: 'member-2' } as const
const preview = {
  handoff: true,
  handler_type: reviewer.type,
  handler_id: reviewer.id,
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
  const workflow = makeWorkflow({ todo: { type: 'none' }, in_review: reviewer })
  workspace.workflows = [workflow]
  workspace.projects[0]!.workflow_id = workflow.id
  Object.assign(server, { previewWorkflowHandoff: async () => preview })
  await render(
    <div style={{ height: 880 }}>
      <FixtureSurface fixture={fixture} view={view} />
    </div>,
  )
  const card = () => document.querySelector('[data-peek-target=todo]')
  await expect.poll(card).not.toBeNull()
  const start = middleOf(card()!)
  const drop = async () => {
    const to = middleOf(document.querySelector(`[data-drop-zone="${column}"]`)!)
    await mouse.press(start)
    await mouse.move(start, to)
    await mouse.release(to)
  }

  await drop()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(middleOf(card()!)).toEqual(start)
  expect(fixture.moves).toEqual([])

  await drop()
  await page.getByRole('button', { name: 'Move to In review' }).click()
  await expect.poll(() => fixture.moves).toMatchObject([{ issueId: 'todo', status: 'in_review' }])
})
