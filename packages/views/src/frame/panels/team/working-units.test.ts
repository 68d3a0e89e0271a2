import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { expect, it } from 'vitest'
import { findWorkingUnits } from './working-units.ts'

const task = (id: string, agent_id: string, squad_id?: string, status = 'running') =>
  ({ id, agent_id, squad_id, status }) as AgentTask
const agent = (id: string) => ({ id }) as Agent
const squads = [{ id: 'S' }, { id: 'gone', archived_at: '2026-01-01' }] as Squad[]

it.each([
  { tasks: [task('1', 'a')], shows: ['a:1'] },
  { tasks: [task('1', 'a', ' S ')], shows: ['S:1'] },
  { tasks: [task('1', 'a', 'gone'), task('2', 'b', 'unknown')], shows: ['a:1', 'b:2'] },
  { tasks: [task('1', 'a', 'S'), task('2', 'b', 'S'), task('3', 'a')], shows: ['S:1,2', 'a:3'] },
  { tasks: [task('1', 'a', 'S', 'queued'), task('2', 'a')], shows: ['a:2'] },
])('lists $shows', ({ tasks, shows }) => {
  const working = [...new Set(tasks.map(({ agent_id }) => agent_id))].map(agent)
  const units = findWorkingUnits(tasks, squads, working)
  expect([
    ...units.squads.map((unit) => `${unit.squad.id}:${unit.tasks.map(({ id }) => id).join(',')}`),
    ...units.agents.map((unit) => `${unit.agent.id}:${unit.task?.id ?? ''}`),
  ]).toEqual(shows)
})
