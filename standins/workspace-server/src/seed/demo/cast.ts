/*
 * Writes the demonstration's people, machines, agents and squads to the store and returns a
 * `Cast`, through which other code refers to them by key instead of by id. `createAccounts` comes
 * first, as its map of user ids is what `gatherCast` starts from. From there the order matters:
 * agents need the ids of runtimes, and squads need those of people and agents.
 */
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import type { Call } from '../../engine/call.ts'
import { memberships, users } from '../../engine/people.ts'
import type { Stored } from '../../engine/records.ts'
import type { Store } from '../../engine/store.ts'
import { insert } from '../../engine/write.ts'
import { SERVER_VERSION } from '../../families/account.ts'
import { agents as agentTable } from '../../families/agents.ts'
import { runtimes } from '../../families/runtimes.ts'
import { squads as squadTable } from '../../families/squads.ts'
import { type ActorKey, type AgentKey, agents, machines, people, type PersonKey, squads } from './people.ts'

/** The people and agents of the demonstration. */
export interface Cast {
  /**
   * A key without a stored id gives a reference with an empty id instead of an error.
   */
  actor: (key: ActorKey) => ActorRef
  /** Returns the call with which a person or agent writes data. */
  as: (key: PersonKey | AgentKey) => Call
  /** Replaces names after "@" by mentions. */
  mention: (text: string) => string
}

/**
 * `Object.keys` returns plain strings. The cast holds as long as the object has no keys beyond
 * those in its type.
 */
const keysOf = <T extends object>(record: T) => Object.keys(record) as (keyof T)[]

export function createAccounts(store: Store): Map<PersonKey, string> {
  return new Map(
    keysOf(people).map((key) => {
      // The name is taken out because the check for a language below needs only the remaining
      // fields.
      const { name, ...person } = people[key]
      const { id } = insert({ store }, users, {
        name,
        email: `${key}@larkfield.example`,
        avatar_url: `/portraits/${key}`,
        // Without a language, the application uses that of the machine.
        ...('language' in person && { language: person.language }),
        onboarded_at: store.now(),
        // Disables one-time prompts, so that they don't get in the way. Samuel still gets all of them.
        ...(key !== 'samuel' && {
          whats_new_seen_version: SERVER_VERSION,
          onboarding_questionnaire: { source: ['friends_colleagues'] },
        }),
      })
      return [key, id]
    }),
  )
}

/**
 * Collects the id of each person, agent and squad in one map while inserting them, so a key may
 * occur only once across the three groups. The runtimes, agents and squads belong to Mira.
 */
export function gatherCast(store: Store, workspace: Workspace & Stored, accounts: Map<PersonKey, string>): Cast {
  // A copy, so that adding agents and squads doesn't change the caller's map.
  const ids = new Map<ActorKey, string>(accounts)
  const owner = accounts.get('mira') ?? ''
  const place = { workspace_id: workspace.id, owner_id: owner }

  // Mira is left out, so this loop adds no membership for her.
  for (const key of keysOf(people)) {
    const { role } = people[key]
    if (key !== 'mira')
      insert({ store }, memberships, { workspace_id: workspace.id, owner_id: ids.get(key) ?? '', role })
  }
  // Maps the key of each machine to the id of its runtime. The key is also stored as `daemon_id`,
  // by which `fillSidebar` finds a machine.
  const runtimeIds = Object.fromEntries(
    keysOf(machines).map((key) => {
      const { name, status } = machines[key]
      const runtime = insert({ store }, runtimes, {
        ...place,
        name: 'Practice runtime',
        custom_name: name,
        daemon_id: key,
        provider: 'practice',
        runtime_mode: 'local',
        status,
        visibility: 'public',
        device_info: 'Plays the part of an agent. There is no model behind it.',
        last_seen_at: store.now(),
      })
      return [key, runtime.id]
    }),
  )
  for (const key of keysOf(agents)) {
    const { name, emoji, description, runtime } = agents[key]
    const agent = insert({ store }, agentTable, {
      ...place,
      name,
      description,
      avatar_url: `emoji:${emoji}`,
      runtime_id: runtimeIds[runtime] ?? '',
      model: 'practice',
      visibility: 'workspace',
      permission_mode: 'public_to',
      invocation_targets: [{ target_type: 'workspace' }],
      max_concurrent_tasks: 3,
    })
    ids.set(key, agent.id)
  }
  // The leader is listed as the first member, so `members` in the data shouldn't repeat the
  // leader. Whoever is not a person is stored as an agent, which means that a squad can't contain
  // another squad.
  for (const key of keysOf(squads)) {
    const { name, leader, members, description } = squads[key]
    const squad = insert({ store }, squadTable, {
      ...place,
      name,
      description,
      leader_id: ids.get(leader) ?? '',
      creator_id: owner,
      members: [leader, ...members].map((member) => ({
        member_type: member in people ? 'member' : 'agent',
        member_id: ids.get(member) ?? '',
      })),
    })
    ids.set(key, squad.id)
  }

  // Anything that is neither a person nor an agent counts as a squad.
  const typeOf = (key: ActorKey) => (key in people ? 'member' : key in agents ? 'agent' : 'squad')
  const actor = (key: ActorKey): ActorRef => ({ type: typeOf(key), id: ids.get(key) ?? '' })
  // Squads are not included, so `mention` leaves their names as plain text.
  const named = [...keysOf(people), ...keysOf(agents)].map((key) => ({
    name: `@${key in people ? people[key as PersonKey].name : agents[key as AgentKey].name}`,
    ...actor(key),
  }))
  return {
    actor,
    // An agent acts under its own name but with Mira's user id and the role "member". A person has
    // their own id and role.
    as: (key) => ({
      store,
      workspace,
      role: key in people ? people[key as PersonKey].role : 'member',
      actor: actor(key),
      userId: key in people ? (ids.get(key) ?? '') : owner,
    }),
    mention: (text) =>
      named.reduce((whole, { name, type, id }) => whole.replaceAll(name, `[${name}](mention://${type}/${id})`), text),
  }
}
