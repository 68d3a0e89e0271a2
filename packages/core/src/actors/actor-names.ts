import type { Agent, Squad } from '../types/agent.ts'
import type { Member } from '../types/workspace.ts'
import { resolvePublicFileUrl } from '../workspace/public-file-url.ts'
import { initialsOf } from './initials.ts'

interface Entry {
  name?: string
  avatar_url?: string | null
  archived_at?: string | null
  /** The agent that works for a squad. */
  leader_id?: string | null
}

export interface ActorDirectories {
  members: readonly Pick<Member, 'user_id' | 'name' | 'avatar_url'>[]
  agents: readonly Pick<Agent, 'id' | 'name' | 'avatar_url' | 'archived_at'>[]
  squads: readonly (Pick<Squad, 'id' | 'name' | 'avatar_url' | 'archived_at'> & { leader_id?: string })[]
  plugins?: readonly { id: string; name: string }[]
}

/** Names for actors that are not in the directory. Treated as data, so they are not translated. */
const unknownNames = { members: 'Unknown', agents: 'Unknown Agent', squads: 'Unknown Squad', plugins: 'Plugin' }
type Kind = keyof typeof unknownNames
const kindOf = (type: string): Kind | undefined =>
  Object.hasOwn(unknownNames, `${type}s`) ? (`${type}s` as Kind) : undefined

/** Absent if there is no actor, for example on an issue without an assignee. */
type Id = string | null | undefined

/** A list indexed by key. Empty until the list has loaded. */
export interface Directory {
  /** If two entries share a key, this returns the later one, and `nameOf` the first. */
  entries?: ReadonlyMap<Id, Entry>
  nameOf: (id: Id) => string
}

const directory = (kind: Kind, entries?: ReadonlyMap<Id, Entry>, firstEntries = entries): Directory => ({
  ...(entries && { entries }),
  nameOf: (id) => firstEntries?.get(id)?.name ?? unknownNames[kind],
})
const notLoaded = {
  members: directory('members'),
  agents: directory('agents'),
  squads: directory('squads'),
  plugins: directory('plugins'),
}

/** Memoised per list, so that many callers share one pass. */
const known = new WeakMap<object, Directory>()

function directoryOf(kind: Kind, list: readonly Entry[] | undefined): Directory {
  if (!list) return notLoaded[kind]
  const held = known.get(list)
  if (held) return held
  // Members are always identified by their user id, not by their membership id.
  const key = kind === 'members' ? 'user_id' : 'id'
  const keyed = list.map((entry) => [(entry as Record<string, Id>)[key], entry] as const)
  const entries = new Map(keyed)
  const made = directory(kind, entries, entries.size < keyed.length ? new Map(keyed.toReversed()) : entries)
  known.set(list, made)
  return made
}

const shownFields = ['name', 'avatar_url', 'archived_at', 'leader_id'] as const

/** Compares only `shownFields`, because the lists also change whenever an agent starts or stops. */
function looksSame({ entries: before }: Directory, { entries: next }: Directory): boolean {
  if (before === next) return true
  if (before?.size !== next?.size) return false
  for (const [id, entry] of next ?? []) {
    const held = before?.get(id)
    if (!held || shownFields.some((field) => held[field] !== entry[field])) return false
  }
  return true
}

export type Directories = Record<Kind, Directory>

/** Returns the previous directories if no shown field has changed. */
export function directoriesOf(lists: Partial<ActorDirectories>, before?: Directories): Directories {
  const read = (kind: Kind) => {
    const next = directoryOf(kind, lists[kind])
    return before && looksSame(before[kind], next) ? before[kind] : next
  }
  const next = { members: read('members'), agents: read('agents'), squads: read('squads'), plugins: read('plugins') }
  return before && Object.entries(next).every(([kind, one]) => before[kind as Kind] === one) ? before : next
}

function nameIn(directories: Directories, type: string, id: Id): string {
  const kind = kindOf(type)
  if (kind) return directories[kind].entries?.get(id)?.name ?? unknownNames[kind]
  return type === 'system' ? 'Quorvel' : 'System'
}

/**
 * Returns a function that looks up names outside of components, for example in an export. Pass freshly fetched lists,
 * because the names that a component has rendered may be outdated.
 */
export function buildActorNameResolver(lists: ActorDirectories): (type: string, id: Id) => string {
  const directories = directoriesOf(lists)
  return (type, id) => nameIn(directories, type, id)
}

export interface ActorNames {
  getMemberName: (userId: Id) => string
  getAgentName: (agentId: Id) => string
  getSquadName: (squadId: Id) => string
  getActorName: (type: string, id: Id) => string
  /** Uses `nameOverride` instead of the actor's name if it is set. */
  getActorInitials: (type: string, id: Id, nameOverride?: string) => string
  /** Returns an image URL or an emoji. */
  getActorAvatarUrl: (type: string, id: Id) => string | null
  /** Returns `undefined` until the lists have loaded. */
  hasActor: (type: string, id: Id) => boolean | undefined
  /**
   * Whether somebody can be given work: a member of the workspace, or an agent or squad that isn't archived. Returns
   * `undefined` until the lists have loaded. Whether the user may start an agent is decided by `canAssignAgentToIssue`.
   */
  takesWork: (type: string, id: Id) => boolean | undefined
}

export function actorNamesOf(directories: Directories): ActorNames {
  const getActorName = (type: string, id: Id) => nameIn(directories, type, id)
  const entriesOf = (type: string) => {
    const kind = kindOf(type)
    return kind && directories[kind].entries
  }
  const takesWork = (type: string, id: Id): boolean | undefined => {
    const entries = entriesOf(type)
    const { archived_at: archivedAt, leader_id: leaderId } = entries?.get(id) ?? {}
    if (!entries?.has(id) || archivedAt) return entries && false
    return type === 'squad' ? takesWork('agent', leaderId) : true
  }
  return {
    getMemberName: directories.members.nameOf,
    getAgentName: directories.agents.nameOf,
    getSquadName: directories.squads.nameOf,
    getActorName,
    getActorInitials: (type, id, nameOverride) => initialsOf(nameOverride ?? getActorName(type, id)),
    getActorAvatarUrl: (type, id) =>
      type === 'plugin' ? null : resolvePublicFileUrl(entriesOf(type)?.get(id)?.avatar_url),
    hasActor: (type, id) => (kindOf(type) ? entriesOf(type)?.has(id) : type === 'system'),
    takesWork,
  }
}
