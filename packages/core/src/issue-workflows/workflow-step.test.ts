/*
 * Checks the pure helpers for workflow columns: which handlers pass an issue on, which assignee is
 * known without the issue, and which fields count when columns are saved or compared.
 */
import { expect, it } from 'vitest'
import type { IssueWorkflowStep, StepHandler } from '../api/endpoints/workflows.ts'
import { sameStep, savedHandoff, stepHandlerActor, stepHandsOff } from './workflow-step.ts'

const step = (type: StepHandler['type'], id?: string, fields: Partial<IssueWorkflowStep> = {}): IssueWorkflowStep => ({
  status_key: 'todo',
  handler: { type, id },
  instructions: '',
  ...fields,
})
const lead = { lead_type: 'agent', lead_id: 'fern' } as const

it.each([
  { to: 'nobody', of: step('none'), handsOff: false, actor: null },
  { to: 'an agent', of: step('agent', 'atlas'), handsOff: true, actor: { type: 'agent', id: 'atlas' } },
  { to: 'an agent that was never named', of: step('agent'), handsOff: true, actor: null },
  { to: 'the creator', of: step('creator'), handsOff: true, actor: null },
  { to: 'the project lead', of: step('project_lead'), handsOff: true, actor: { type: 'agent', id: 'fern' } },
])('a column hands issues to $to', ({ of, handsOff, actor }) => {
  // `lead` matters only to the project lead's row. A handler without an id still hands off,
  // although it gives no actor.
  expect([stepHandsOff(of), stepHandlerActor(of, lead)]).toEqual([handsOff, actor])
})

it('keeps what agents read, and compares no more than it keeps', () => {
  const words = { instructions: 'Run the tests', next_status_key: 'done' }
  const [agent, person] = [step('agent', 'a', words), step('member', 'm', words)]
  expect(savedHandoff(agent)).toEqual(agent)
  expect(savedHandoff(person)).toEqual(step('member', 'm'))
  expect(sameStep(agent, step('agent', 'a'))).toBe(false)
  // The two columns differ only in instructions, which `savedHandoff` empties for a member.
  // Without that step `sameStep` would return false.
  expect(sameStep(savedHandoff(person), savedHandoff(step('member', 'm', { instructions: 'Other' })))).toBe(true)
})
