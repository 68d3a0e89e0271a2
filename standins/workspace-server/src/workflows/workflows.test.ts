import { expect, it } from 'vitest'
import { change, insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { createIssue, updateIssue } from '../issues/edit.ts'
import { projects } from '../projects/projects.ts'
import { createTeam } from '../testing/team.ts'
import { type StoredWorkflow, workflows } from './workflows.ts'

function createHouse() {
  const team = createTeam()
  const { me, workspace } = team
  const place = { workspace_id: workspace.id, owner_id: me.userId }
  const tester = insert(me, agents, { ...place, name: 'tester' })
  const steps = [
    { status_key: 'todo', handler: { type: 'none' as const }, instructions: '' },
    {
      status_key: 'in_review',
      handler: { type: 'agent' as const, id: tester.id },
      instructions: 'Use the slow phone.',
      back_status_key: 'todo',
    },
    { status_key: 'done', handler: { type: 'creator' as const }, instructions: '' },
  ]
  const workflow = insert<StoredWorkflow>(me, workflows, {
    ...place,
    name: 'Release',
    description: '',
    is_default: false,
    steps,
  })
  const project = insert(me, projects, { ...place, title: 'App', status: 'planned', workflow_id: workflow.id })
  return { ...team, tester, project }
}

it('hands an issue to whoever a column names, with a brief for agents', () => {
  const { me, tester, project, heard } = createHouse()
  const issue = createIssue(me, { title: 'Map', project_id: project.id })
  heard()
  const reviewed = updateIssue(me, issue.id, { status: 'in_review' })
  expect(reviewed).toMatchObject({ assignee_type: 'agent', assignee_id: tester.id })
  const news = heard()
  const moved = news.find(
    ({ payload }) => (payload['entry'] as { action?: string } | undefined)?.action === 'status_changed',
  )
  expect(moved?.payload['entry']).toMatchObject({ details: { handoff_to_id: tester.id, handoff_run: 'true' } })
  const run = me.store.db.get<{ brief: string }>(`SELECT document ->> 'trigger_summary' AS brief FROM tasks`)
  expect(run?.brief).toMatch(/Use the slow phone\.\n\nWhen you are done, move it to “Done”\.\n\n.*back to “Todo”/)
  heard()
  expect(updateIssue(me, issue.id, { status: 'done' })).toMatchObject({
    assignee_type: 'member',
    assignee_id: me.userId,
  })
  const entries = heard().map(({ payload }) => payload['entry'])
  expect(entries).toContainEqual(
    expect.objectContaining({ details: expect.objectContaining({ handoff_to_id: me.userId, handoff_note: '' }) }),
  )
})

it('hands over an issue that is created in a column, unless somebody is chosen', () => {
  const { me, tester, project } = createHouse()
  const reviewed = { title: 'Map', project_id: project.id, status: 'in_review' }
  const mine = { assignee_type: 'member', assignee_id: me.userId }
  expect(createIssue(me, reviewed)).toMatchObject({ assignee_type: 'agent', assignee_id: tester.id })
  expect(createIssue(me, { ...reviewed, ...mine })).toMatchObject(mine)
})

it('leaves the issue with whoever is chosen together with the move', () => {
  const { me, project } = createHouse()
  const issue = createIssue(me, { title: 'Map', project_id: project.id })
  const mine = { assignee_type: 'member', assignee_id: me.userId }
  expect(updateIssue(me, issue.id, { status: 'in_review', ...mine })).toMatchObject(mine)
})

it('leaves the issue with its assignee if the column names an archived agent', () => {
  const { me, tester, project } = createHouse()
  const issue = createIssue(me, {
    title: 'Map',
    project_id: project.id,
    assignee_type: 'member',
    assignee_id: me.userId,
  })
  change(me, agents, tester.id, { fields: () => ({ archived_at: me.store.now() }) })
  expect(updateIssue(me, issue.id, { status: 'in_review' })).toMatchObject({ assignee_id: me.userId })
})
