/*
 * Checks which skills the slash menu offers for a comment, depending on its mentions, the comment
 * it answers and the issue's assignee. All rows share one set of agents, squads, comments and
 * tasks, and mira is always the one who writes. A row overrides only what it is about: by default
 * the issue belongs to fern, nobody is mentioned and there is no parent comment. Results are
 * compared as ordered lists of skill ids.
 */
import { expect, it } from 'vitest'
import type { Agent, Squad } from '../../types/agent.ts'
import type { TimelineEntry } from '../../types/comment.ts'
import type { AgentTask } from '../../types/task.ts'
import { resolveIssueSlashSkills } from './slash-targets.ts'

/**
 * The default agent belongs to mira and has a runtime, so it is reachable unless a field is
 * overridden. Its skill has an id of its own, so a wrongly included agent would show up in the
 * result.
 */
const agent = (id: string, fields: Partial<Agent> = {}) =>
  ({
    id,
    name: id,
    runtime_id: 'r',
    owner_id: 'mira',
    skills: [{ id: `skill of ${id}`, name: id }],
    ...fields,
  }) as Agent

/**
 * fern and otis share one skill id, which must be offered once. The disabled skill of fern must
 * not be offered at all.
 */
const agents = [
  agent('fern', {
    skills: [
      { id: 'shared', name: 'Shared' },
      { id: 'off', name: 'Off', enabled: false },
    ],
  }),
  agent('otis', {
    skills: [
      { id: 'shared', name: 'Shared' },
      { id: 'notes', name: 'Notes' },
    ],
  }),
  agent('archived', { archived_at: '2026-01-01T00:00:00Z' }),
  agent('homeless', { runtime_id: '' }),
  agent('personal', { owner_id: 'yuki', permission_mode: 'private' }),
]
/**
 * Both squads are led by otis, who is reachable, so an empty result for the past squad can only
 * come from its archiving.
 */
const squads = [
  { id: 'crew', leader_id: 'otis' },
  { id: 'past', leader_id: 'otis', archived_at: '2026-01-01T00:00:00Z' },
] as Squad[]

const comment = (id: string, by: string, fields: Partial<TimelineEntry> = {}): TimelineEntry => ({
  type: 'comment',
  id,
  actor_type: by === 'fern' || by === 'otis' ? 'agent' : 'member',
  actor_id: by,
  content: '',
  created_at: '2026-01-01T09:00:00Z',
  ...fields,
})
/**
 * The reply by otis stands before its parent, so threads must be found by id and not by position.
 * The deleted comment is also by otis: if its deletion were ignored, the skills of otis would be
 * offered.
 */
const timeline = [
  comment('plain', 'mira'),
  comment('in plain', 'yuki', { parent_id: 'plain' }),
  comment('by otis', 'otis', { parent_id: 'plain-with-answer' }),
  comment('plain-with-answer', 'mira'),
  comment('to past', 'mira', { content: '[@Past](mention://squad/past) look' }),
  comment('in past', 'yuki', { parent_id: 'to past' }),
  comment('started', 'mira'),
  comment('gone', 'otis', { deleted_at: '2026-01-02T00:00:00Z' }),
]
/**
 * This task links otis to the comment only through the coalesced ids, without a trigger comment.
 */
const tasks = [{ agent_id: 'otis', coalesced_comment_ids: ['started'] }] as AgentTask[]

/**
 * Stands in for the editor's document with just the one method that the resolver calls. A mention
 * such as "squad:crew" becomes a node with type "squad" and id "crew".
 */
const documentOf = (mentions: string[]) => ({
  descendants: (visit: (node: { type: { name: string }; attrs: Record<string, unknown> }) => void) =>
    mentions.forEach((mention) => {
      const [type, id] = mention.split(':')
      visit({ type: { name: 'mention' }, attrs: { type, id } })
    }),
})

it.each([
  { when: 'a new comment on an agent’s issue', offers: ['shared'] },
  { when: 'a squad’s issue', issue: ['squad', 'crew'], offers: ['shared', 'notes'] },
  { when: 'the issue of an archived agent', issue: ['agent', 'archived'], offers: [] },
  { when: 'the issue of an agent without a runtime', issue: ['agent', 'homeless'], offers: [] },
  { when: 'the issue of somebody else’s agent', issue: ['agent', 'personal'], offers: [] },
  { when: 'only a person is mentioned', mentions: ['member:yuki'], offers: [] },
  { when: 'everybody is mentioned', mentions: ['all:all'], offers: [] },
  { when: 'a person and an agent are mentioned', mentions: ['member:yuki', 'agent:otis'], offers: ['shared', 'notes'] },
  { when: 'two agents share a skill', mentions: ['agent:fern', 'squad:crew'], offers: ['shared', 'notes'] },
  { when: 'it answers an agent', parentId: 'by otis', offers: ['shared', 'notes'] },
  { when: 'it answers a person whom no agent has answered', parentId: 'in plain', offers: [] },
  {
    when: 'it answers in a thread that an agent took part in',
    parentId: 'plain-with-answer',
    offers: ['shared', 'notes'],
  },
  { when: 'it answers a comment that started an agent', parentId: 'started', offers: ['shared', 'notes'] },
  { when: 'the thread named an archived squad', parentId: 'in past', offers: [] },
  { when: 'it answers a deleted comment', parentId: 'gone', offers: [] },
])('offers skills $offers when $when', ({ issue = ['agent', 'fern'], mentions = [], parentId, offers }) => {
  const [assignee_type, assignee_id] = issue as ['agent' | 'squad', string]
  const skills = resolveIssueSlashSkills(documentOf(mentions), {
    issue: { assignee_type, assignee_id },
    agents,
    squads,
    members: [{ user_id: 'mira', role: 'member' }],
    userId: 'mira',
    parentId,
    timeline,
    tasks,
  })
  expect(skills.map(({ id }) => id)).toEqual(offers)
})
