/*
 * Tests in a browser what a board column says about its workflow. The helper show() builds a small
 * workspace whose first project uses the workflow "review", then renders the badges and the drop
 * results inside the real BoardWorkflowProvider. The tests read button labels, the opened dialog
 * and the JSON printed by Drop.
 */
import type { StepHandler } from '@quorvel/core/api/endpoints/workflows.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { FixtureSurface } from '../../testing/fixture-surface.tsx'
import { makeWorkflow } from '../../testing/fixture-workspace.ts'
import { createFixture } from '../../testing/fixture.ts'
import { BoardWorkflowProvider, useBoardWorkflow } from './board-workflow.tsx'
import { WorkflowStepHandlerBadge } from './column-handoff.tsx'

interface Scene {
  projectId?: string
  handler?: StepHandler
  /** Mira is the workspace's owner, Tomas a member. */
  role?: 'owner' | 'member'
  /**
   * How many projects use the workflow besides the first one.
   */
  sharedBy?: number
  dragged?: Partial<Issue>
}

function Drop({ status }: { status: string }) {
  const { dropBlockedReason, dropHint } = useBoardWorkflow()
  // A reason for blocking wins over a hint. If there is neither, the text is "null".
  return <output data-testid={status}>{JSON.stringify(dropBlockedReason(status) ?? dropHint(status))}</output>
}

async function show({ projectId = 'project-1', handler = { type: 'none' }, role, sharedBy = 0, dragged }: Scene) {
  const fixture = createFixture({ count: 1 })
  const { projects, members } = fixture.workspace
  members[0]!.role = role ?? 'owner'
  projects[0]!.workflow_id = 'review'
  const project_ids = projects.slice(0, sharedBy + 1).map(({ id }) => id)
  // Both steps get the same handler. There is no step for "in_review", which makes it the
  // forbidden status in the last test.
  fixture.workspace.workflows = [makeWorkflow({ todo: handler, done: handler }, { project_ids })]
  // Without a dragged issue the provider returns null for every status. The overrides come last,
  // so a scene can replace the project too.
  const issue = dragged ? { ...fixture.workspace.issues[0]!, project_id: 'project-1', ...dragged } : null
  const Heads = () => (
    <BoardWorkflowProvider projectId={projectId} dragged={issue}>
      {['todo', 'done'].map((status) => (
        <div key={status} data-qv="board-column" className="w-72">
          <WorkflowStepHandlerBadge status={status} />
        </div>
      ))}
      <Drop status="todo" />
      <Drop status="in_review" />
    </BoardWorkflowProvider>
  )
  return await render(<FixtureSurface fixture={fixture} view={Heads} />)
}

// Two badges are rendered with the same handler, yet at most one button is expected, because
// statusAcceptsHandoff turns one of the two statuses down.
it.each<Scene & { what: string; badges: string[] }>([
  { what: 'a project on the default workflow', projectId: 'project-2', handler: { type: 'creator' }, badges: [] },
  { what: 'a column that keeps the assignee, for its editors', badges: ['Add handoff'] },
  { what: 'the same, for others', role: 'member', badges: [] },
  {
    what: 'a project lead whom the project lacks',
    handler: { type: 'project_lead' },
    role: 'member',
    badges: ['Hands the issue to The project lead'],
  },
])('a column says who gets its issues: $what', async ({ badges, ...scene }) => {
  const screen = await show(scene)
  const shown = screen.getByRole('button').elements()
  expect(shown.map(({ ariaLabel }) => ariaLabel)).toEqual(badges)
})

it('names the projects that a change would reach too', async () => {
  // The workflow lists 4 + 1 = 5 projects. The board's own project isn't counted, so the text ends
  // with "(4 projects)".
  const screen = await show({ handler: { type: 'member', id: 'member-2' }, sharedBy: 4 })
  await screen.getByRole('button').click()
  await expect
    .element(screen.getByRole('dialog'))
    .toHaveTextContent(/also used by (.+, ){2}.+ and others \(4 projects\)/)
})

it('tells a dragged card what each status would do to it', async () => {
  const screen = await show({ handler: { type: 'agent', id: 'agent-1' }, dragged: { status: 'done' } })
  expect(screen.getByTestId('in_review').element()).toHaveTextContent('Not in the workflow “Review first”')
  const hint = JSON.parse(screen.getByTestId('todo').element().textContent) as object
  // An agent isn't a member, so run is true.
  expect(hint).toMatchObject({ actor: { type: 'agent', id: 'agent-1' }, run: true })
})
