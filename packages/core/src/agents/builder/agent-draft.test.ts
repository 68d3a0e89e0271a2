/*
 * Follows the draft of a new agent through the steps around its form: into a create request, out
 * of an existing agent as a copy, and into storage and back. `draft` is what the form holds and
 * `source` is an agent to copy. The request tests pass both where a copy is made, because settings
 * such as the concurrency limit come from the source.
 */
import { expect, it } from 'vitest'
import type { Agent } from '../../types/agent.ts'
import type { AgentRuntime } from '../../types/runtime.ts'
import { type AgentDraft, EMPTY_AGENT_DRAFT } from './agent-draft.ts'
import { buildCreateAgentRequest } from './create-agent-request.ts'
import { buildDuplicateDraft, deriveDuplicateAccess } from './duplicate-agent.ts'
import { qoderDefaultRepository } from './qoder-config.ts'
import { fromStoredAgentDraft, toStoredAgentDraft } from './stored-agent-draft.ts'

const draft: AgentDraft = {
  ...EMPTY_AGENT_DRAFT,
  name: ' Fox ',
  description: ' ',
  instructions: ' ',
  model: 'big',
  qoderAgentId: 'q1',
  skillIds: new Set(['s1']),
  permissionScope: 'members',
  memberIds: new Set(['ann']),
  teamIds: new Set(['t1']),
}
const source: Agent = {
  id: 'a',
  workspace_id: 'ws',
  name: 'Fox',
  runtime_id: 'r',
  runtime_config: { qoder_agent_id: 'q1' },
  model: 'big',
  custom_args: ['--fast'],
  max_concurrent_tasks: 50,
  skills: [{ id: 's1', name: 'Hunting' }],
}

it('sends only what was chosen', () => {
  // The name is trimmed, the blank description is sent as an empty string, and the blank
  // instructions are left out. The draft's `qoderAgentId` doesn't appear in the request for a
  // claude runtime.
  expect(buildCreateAgentRequest({ draft, runtimeId: 'r', runtimeProvider: 'claude' })).toEqual({
    name: 'Fox',
    description: '',
    runtime_id: 'r',
    model: 'big',
    permission_mode: 'public_to',
    invocation_targets: [
      { target_type: 'member', target_id: 'ann' },
      { target_type: 'team', target_id: 't1' },
    ],
    skill_ids: ['s1'],
  })
})

it('sends a hosted agent nothing that its host decides', () => {
  const request = buildCreateAgentRequest({
    draft,
    runtimeId: 'r',
    runtimeProvider: 'qoder_cloud',
    duplicateSource: source,
  })
  // The skills are sent as an empty list, although the draft has one selected. The limit of 50 is
  // still copied from the source.
  expect(request).toMatchObject({ runtime_config: { qoder_agent_id: 'q1' }, skill_ids: [], max_concurrent_tasks: 50 })
  expect([request.model, request.custom_args]).toEqual([undefined, undefined])
})

// 0 and 51 are out of range, whereas 50 is accepted above, and 1.5 is not a whole number. An
// invalid limit is dropped alone: the arguments of the same source are still copied.
it.each([0, 51, 1.5])('copies no limit of %d', (limit) => {
  const request = buildCreateAgentRequest({
    draft,
    runtimeId: 'r',
    duplicateSource: { ...source, max_concurrent_tasks: limit },
  })
  expect(request).toMatchObject({ custom_args: ['--fast'] })
  expect(request.max_concurrent_tasks).toBeUndefined()
})

// Targets without an id name nobody, so that copy falls back to private. The scope `members` also
// covers an agent that is shared only with teams.
it.each([
  { targets: [{ target_type: 'member', target_id: 'ann' }, { target_type: 'workspace' }], scope: 'workspace' },
  { targets: [{ target_type: 'member' }, { target_type: 'team' }], scope: 'private' },
  { targets: [{ target_type: 'team', target_id: 't1' }], scope: 'members' },
] as const)('a copy is open to $scope like its agent', ({ targets, scope }) => {
  const access = deriveDuplicateAccess({ permission_mode: 'public_to', invocation_targets: [...targets] })
  expect(access.permissionScope).toBe(scope)
})

// The runtime is private and belongs to ann, so only sharing opens it to this user. Otherwise the
// copy moves to the fallback runtime and loses its model, but it keeps its skills.
it.each([
  { when: 'it is shared with the user', shared_with: ['me'], runtimeId: 'r', model: 'big' },
  { when: 'it is somebody else’s', shared_with: [], runtimeId: 'mine', model: '' },
])('a copy comes to runtime $runtimeId when $when', ({ shared_with, runtimeId, model }) => {
  const runtime: AgentRuntime = {
    id: 'r',
    name: 'Box',
    provider: 'claude',
    runtime_mode: 'local',
    status: 'online',
    owner_id: 'ann',
    visibility: 'private',
    shared_with,
  }
  const copy = buildDuplicateDraft(source, {
    runtimes: [runtime],
    currentUserId: 'me',
    fallbackRuntimeId: 'mine',
    nameSuffix: ' (copy)',
  })
  expect(copy).toMatchObject({ name: 'Fox (copy)', runtimeId, model, skillIds: new Set(['s1']) })
})

it('comes back from where it was kept, on the runtime it has by then', () => {
  const stored = toStoredAgentDraft({ ...draft, runtimeId: 'old' }, 'm1')
  // `in` also finds a key whose value is undefined, which `toEqual` would overlook.
  expect('dismissed_message_id' in stored).toBe(false)
  // JSON turns a `Set` into an empty object, so the ids survive this round trip only if they are
  // stored in another form and the sets are rebuilt on reading.
  expect(fromStoredAgentDraft(JSON.parse(JSON.stringify(stored)), 'new')).toEqual({ ...draft, runtimeId: 'new' })
})

// Each field is checked separately: a `ref` that is not a string becomes empty, and the URL next
// to it is kept.
it.each([
  [{ repository: { url: 'https://git.local/a', ref: 1 } }, { url: 'https://git.local/a', ref: '' }],
  [null, { url: '', ref: '' }],
])('reads the default repository of %j', (config, repository) =>
  expect(qoderDefaultRepository(config)).toEqual(repository),
)
