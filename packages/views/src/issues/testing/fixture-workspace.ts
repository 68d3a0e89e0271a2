import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { BUILT_IN_STATUS_CATEGORY, BUILT_IN_STATUS_ORDER } from '@quorvel/core/issues/status-category.ts'
import type { IssueWorkflow, StepHandler } from '@quorvel/core/api/endpoints/workflows.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { Issue, IssuePriority, IssueStatus, WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'

export const FIXTURE_WORKSPACE = 'larkwing'
const DAY = 86_400_000
const TODAY = Date.UTC(2026, 10, 14)

export interface FixtureWorkspace {
  statuses: IssueStatus[]
  members: Member[]
  agents: Agent[]
  squads: Squad[]
  projects: Project[]
  labels: WorkspaceLabel[]
  properties: Property[]
  workflows: IssueWorkflow[]
  issues: Issue[]
}

/** Creates a workflow. `handlers` says for each of its statuses who is assigned to the issues that enter it. */
export const makeWorkflow = (
  handlers: Record<string, StepHandler>,
  fields: Partial<IssueWorkflow> = {},
): IssueWorkflow => ({
  id: 'review',
  name: 'Review first',
  description: '',
  is_default: false,
  owner_id: '',
  project_ids: [],
  steps: Object.entries(handlers).map(([status_key, handler]) => ({ status_key, handler, instructions: '' })),
  ...fields,
})

const titles = [
  'Offline edits are lost when two tabs sync at once',
  'Route planner ignores ferry closures after 22:00',
  'Try vector tiles for the coverage map',
  'Webhook retries stop after the first 500',
  '取引先ごとに請求書テンプレートを選べるようにする',
  'Let dispatchers pin a technician to a region',
  'Show travel time between visits on the day view',
  'Map tiles flicker when the phone rotates',
  'Экспорт смен в CSV теряет часовой пояс',
  'Cut cold start below 800 ms on low-end Android phones',
  'Totals on the invoice preview are off by one cent',
  'Photo upload over weak connections',
  'Rename “job” to “visit” everywhere customers can read it',
  '시간대가 다른 지점의 교대표가 하루 밀려 보임',
]
const priorities: IssuePriority[] = ['medium', 'none', 'high', 'low', 'medium', 'urgent', 'none']

const memberNames = ['Mira Halvorsen', 'Priya Raman', 'Tomás Silva', '王小明', 'Ingrid Aas', 'Kofi Mensah']
const agentNames = ['🦊 Fern', '🐙 Otto', '🦉 Otis', '🐝 Beatrix']
const projectNames = ['📱 Mobile 5.0', '🗺️ Dispatch', '🔌 Offline first', '💶 Billing', '📦 Parts and stock']
const labelColors = { bug: '#d64545', sync: '#3b82f6', api: '#14b8a6', design: '#a855f7', performance: '#22c55e' }

const idOf = (kind: string, index: number) => `${kind}-${index + 1}`
const splitIcon = (text: string) => {
  const [icon = '', ...name] = text.split(' ')
  return { icon, name: name.join(' ') }
}
const fromToday = (days: number) => new Date(TODAY + days * DAY).toISOString()

/** Picks a pseudo-random entry for an issue, the same in every run. Each property has its own `salt`. */
function pick<T>(list: readonly T[], index: number, salt: number): T {
  let mixed = Math.imul(index + 1, 0x9e37_79b1) ^ Math.imul(salt, 0x85eb_ca6b)
  for (const shift of [16, 13, 16]) mixed = Math.imul(mixed ^ (mixed >>> shift), 0x45d9_f3b)
  return list[(mixed >>> 8) % list.length]!
}

/** A team with its issues. From the 101st issue on, titles end with a number to tell them apart. */
export function makeFixtureWorkspace(count = 500, moreProjects = 0): FixtureWorkspace {
  const workspace_id = FIXTURE_WORKSPACE
  const members = memberNames.map((name, index): Member => {
    const id = idOf('member', index)
    return {
      id: `membership-of-${id}`,
      user_id: id,
      name,
      email: `${id}@larkwing.example`,
      role: index ? 'member' : 'owner',
    }
  })
  const agents = agentNames.map((text, index): Agent => {
    const { icon, name } = splitIcon(text)
    return {
      id: idOf('agent', index),
      workspace_id,
      name,
      avatar_url: `emoji:${icon}`,
      runtime_id: 'runtime-1',
      owner_id: 'member-1',
      invocation_targets: [{ target_type: 'workspace' }],
    }
  })
  const squads: Squad[] = [{ id: 'squad-1', workspace_id, name: 'Night shift', leader_id: 'agent-1' }]
  const more = Array.from({ length: moreProjects }, (_, index) => `🏷️ Customer ${index + 1}`)
  const projects = [...projectNames, ...more].map((text, index): Project => {
    const { icon, name: title } = splitIcon(text)
    return { id: idOf('project', index), workspace_id, title, icon, status: 'in_progress', created_at: fromToday(-200) }
  })
  const labels = Object.entries(labelColors).map(([name, color], index) => ({ id: idOf('label', index), name, color }))
  const areas = ['Field', 'Office', 'Server'].map((name, index) => ({
    id: idOf('area', index),
    name,
    color: Object.values(labelColors)[index]!,
  }))
  const property = { description: '', icon: '', archived: false, usage_count: 0, updated_at: fromToday(-90) }
  const properties: Property[] = [
    { ...property, id: 'area', name: 'Area', type: 'select', config: { options: areas } },
    { ...property, id: 'estimate', name: 'Estimate', type: 'number', config: { options: [] } },
  ]
  const statuses = BUILT_IN_STATUS_ORDER.map((key, position): IssueStatus => ({
    id: key,
    key,
    name: '',
    category: BUILT_IN_STATUS_CATEGORY[key],
    is_system: true,
    position,
  }))
  const assignees: (ActorRef | null)[] = [
    null,
    ...members.map(({ user_id: id }) => ({ type: 'member' as const, id })),
    ...agents.map(({ id }) => ({ type: 'agent' as const, id })),
    { type: 'squad', id: 'squad-1' },
  ]

  const issues = Array.from({ length: count }, (_, index): Issue => {
    const assignee = pick(assignees, index, 1)
    const status = pick(BUILT_IN_STATUS_ORDER, index, 2)
    const project = pick([null, ...projects], index, 3)
    const [start, length] = [pick([-12, -3, 0, 4, 9], index, 4), pick([2, 5, 9, 16], index, 5)]
    const title = titles[index % titles.length]!
    return {
      id: idOf('issue', index),
      workspace_id,
      number: index + 1,
      identifier: `LRK-${index + 1}`,
      title: index < 100 ? title : `${title} (${index + 1})`,
      description: index % 4 === 0 ? 'Seen by two customers this week. The log of the day is attached.' : null,
      status,
      status_category: BUILT_IN_STATUS_CATEGORY[status],
      priority: pick(priorities, index, 6),
      assignee_type: assignee?.type ?? null,
      assignee_id: assignee?.id ?? null,
      creator_type: 'member',
      creator_id: pick(members, index, 7).user_id,
      project_id: project?.id ?? null,
      // In each group of ten issues, the last three are sub-issues of the first.
      parent_issue_id: index % 10 > 6 ? idOf('issue', index - (index % 10)) : null,
      position: index + 1,
      start_date: index % 3 === 0 ? fromToday(start).slice(0, 10) : null,
      due_date: index % 3 === 0 || index % 5 === 0 ? fromToday(start + length).slice(0, 10) : null,
      labels: index % 3 === 1 ? [] : labels.filter((_label, n) => (index + n) % 4 === 0),
      properties: {
        ...(index % 4 > 0 && { area: areas[index % areas.length]!.id }),
        ...(index % 2 > 0 && { estimate: index % 13 }),
      },
      blocked_count: index % 17 === 3 ? 1 : 0,
      created_at: fromToday(-60 - (index % 90)),
      updated_at: fromToday(-(index % 60) - 1),
      revision: 1,
    }
  })
  return { statuses, members, agents, squads, projects, labels, properties, workflows: [], issues }
}
