/*
 * Completes the agents that the cast already has and adds four more that belong to different
 * people. Existing agents are read, merged with their settings and written back; the new ones are
 * inserted with defaults that their own fields can override. Afterwards the first squad gets
 * roles, and `addAgentCapabilities` reads fern afresh, so it keeps the instructions set here.
 */
import { insert } from '../../engine/write.ts'
import { agents, type StoredAgent } from '../../families/agents.ts'
import { runtimes } from '../../families/runtimes.ts'
import { squads } from '../../families/squads.ts'
import { addAgentCapabilities } from './agent-capabilities.ts'
import type { Cast } from './cast.ts'
import type { AgentKey, PersonKey } from './people.ts'

/**
 * Each entry is spread over the stored agent, so a field named here replaces the stored value and
 * the others stay as they are.
 */
const settings: Partial<Record<AgentKey, Partial<StoredAgent>>> = {
  fern: {
    instructions: `You fix bugs in the sync engine.

1. Write a test that fails because of the bug, and run it.
2. Fix the cause, not the symptom.
3. Run the whole suite on a phone without a signal.

Ask before you change more than one service. Keep the pull request small enough to read in ten minutes.`,
    conversation_starters: [
      { label: 'What is stuck?', prompt: 'Which sync issues have not moved for three days, and why?' },
      { label: 'Explain a crash', prompt: 'I will paste a crash report. Say what happened, in plain words.' },
    ],
  },
  otis: {
    instructions: 'Write as we speak: short, calm, and without promises we cannot keep.',
    system_instructions: 'You write for customers. Never name another customer, and never quote an internal comment.',
  },
  atlas: { instructions: 'Say what a change costs in a month before you make it.' },
}

interface FurtherAgent {
  owner: PersonKey
  fields: Partial<StoredAgent> & Pick<StoredAgent, 'name'>
  /** The provider of the agent's runtime. */
  runtime?: string
  /**
   * When set, these people become the only invocation targets, whatever the permission mode is.
   */
  sharedWith?: PersonKey[]
  isArchived?: boolean
}

// Agents of other users, one in each state that a list can show.
const further: FurtherAgent[] = [
  {
    owner: 'jonas',
    runtime: 'claude',
    fields: { name: 'Moss', avatar_url: 'emoji:🦦', description: 'Books Jonas’ travel.', permission_mode: 'private' },
  },
  {
    owner: 'ana',
    runtime: 'claude',
    sharedWith: ['tomas', 'yuki'],
    fields: { name: 'Iris', avatar_url: 'emoji:🦋', description: 'Checks colours and contrast.', model: 'harbour-3' },
  },
  {
    owner: 'priya',
    fields: { name: 'Sage', avatar_url: 'emoji:🌿', description: 'Reads contracts. Still without a machine.' },
  },
  {
    owner: 'mira',
    runtime: 'opencode',
    isArchived: true,
    fields: { name: 'Rune', avatar_url: 'emoji:🪨', description: 'Moved the old data. Its work is done.' },
  },
]

/** Configures the agents and adds more of other users. */
export function addAgentSettings(cast: Cast): void {
  const { store, workspace } = cast.as('mira')
  for (const [key, fields] of Object.entries(settings)) {
    const held = agents.find(store, cast.actor(key as AgentKey).id)
    // The merged record comes first and the record as it was read second.
    if (held) agents.update(store, { ...held, ...fields }, held)
  }
  // `gatherCast` adds only runtimes of the provider "practice", so those for "claude" and
  // "opencode" must be in the store by now. Otherwise `runtime_id` stays undefined, as it does for
  // Sage, who names no provider.
  const machines = runtimes.list(store, { workspaceId: workspace.id })
  // `fields` is spread after the defaults, so Moss's "private" replaces "public_to". Moss ends up
  // with private visibility and no targets, Iris can be invoked by two members, and Sage and Rune
  // by the whole workspace. Rune also gets the current time as `archived_at`.
  for (const { owner, fields, runtime, sharedWith, isArchived } of further)
    insert({ store }, agents, {
      workspace_id: workspace.id,
      owner_id: cast.actor(owner).id,
      runtime_id: machines.find(({ provider }) => provider === runtime)?.id,
      visibility: fields.permission_mode === 'private' ? 'private' : 'workspace',
      permission_mode: 'public_to',
      invocation_targets: sharedWith
        ? sharedWith.map((key) => ({ target_type: 'member', target_id: cast.actor(key).id }))
        : fields.permission_mode === 'private'
          ? []
          : [{ target_type: 'workspace' }],
      max_concurrent_tasks: 1,
      ...fields,
      ...(isArchived && { archived_at: store.now() }),
    })
  // Only the first squad in the list is changed; with no squads, this step is skipped.
  const [crew] = squads.list(store, { workspaceId: workspace.id })
  if (crew) squads.update(store, { ...crew, handoff_mode: 'direct', members: withRoles(crew.members ?? []) }, crew)
  addAgentCapabilities(cast)
}

/**
 * Roles go by position. `gatherCast` puts the leader first in a squad, so the leader gets "Sync
 * engine", and a fourth member would keep its record without a new role.
 */
const roles = ['Sync engine', 'Servers', 'Testing']
const withRoles = <Member extends object>(members: readonly Member[]) =>
  members.map((member, index) => ({ ...member, ...(roles[index] && { role: roles[index] }) }))
