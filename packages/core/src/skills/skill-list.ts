import { canEditSkill } from '../agents/permissions.ts'
import type { SkillSummary } from '../api/endpoints/skills.ts'
import { passesFilter } from '../collections/passes-filter.ts'
import type { NameMatch } from '../lib/pinyin.ts'
import { timeOf } from '../lib/time-of.ts'
import type { Agent } from '../types/agent.ts'
import type { AgentRuntime } from '../types/runtime.ts'
import type { Member, MemberRole } from '../types/workspace.ts'
import { readOrigin } from './skill-origin.ts'
import type { SkillListFilters, SkillSortField } from './skill-view-store.ts'

/** A skill with related data that the list shows. */
export interface SkillRow {
  skill: SkillSummary
  /** Agents that use the skill. */
  agents: readonly Agent[]
  /** Undefined if the creator has left the workspace. */
  creator: Member | undefined
  /** The machine that the skill was imported from, if it still exists. */
  runtime: AgentRuntime | undefined
  originType: string
  canEdit: boolean
}

const nobody: readonly Agent[] = []

/** The agents that use each skill, by skill id. Archived agents are ignored. */
export function selectSkillAssignments(agents: readonly Agent[]): Map<string, Agent[]> {
  const assignments = new Map<string, Agent[]>()
  for (const agent of agents) {
    if (agent.archived_at) continue
    for (const { id } of agent.skills ?? []) {
      const users = assignments.get(id)
      if (users) users.push(agent)
      else assignments.set(id, [agent])
    }
  }
  return assignments
}

interface SkillSurroundings {
  agents: readonly Agent[]
  members: readonly Member[]
  runtimes: readonly AgentRuntime[]
  userId: string | null
  role: MemberRole | null
}

export function buildSkillRows(
  skills: readonly SkillSummary[],
  { agents, members, runtimes, userId, role }: SkillSurroundings,
): SkillRow[] {
  const assignments = selectSkillAssignments(agents)
  const memberById = new Map(members.map((member) => [member.user_id, member]))
  const runtimeById = new Map(runtimes.map((runtime) => [runtime.id, runtime]))
  return skills.map((skill) => {
    const { type, runtime_id } = readOrigin(skill)
    return {
      skill,
      agents: assignments.get(skill.id) ?? nobody,
      creator: memberById.get(skill.created_by ?? ''),
      runtime: type === 'runtime_local' ? runtimeById.get(runtime_id ?? '') : undefined,
      originType: type,
      canEdit: canEditSkill(skill, { userId, role }).allowed,
    }
  })
}

/** Searches only name and description, because everything else has a filter. */
export const matchesSkillSearch = ({ skill }: Pick<SkillRow, 'skill'>, search: string, matches: NameMatch): boolean =>
  search.trim() === '' ||
  matches(skill.name, search) ||
  (skill.description !== '' && matches(skill.description, search))

export const usageOf = ({ agents }: Pick<SkillRow, 'agents'>): 'used' | 'unused' =>
  agents.length > 0 ? 'used' : 'unused'

export const rowMatchesFilters = (row: SkillRow, filters: SkillListFilters): boolean =>
  passesFilter(filters.usage, usageOf(row)) &&
  passesFilter(filters.origins, row.originType) &&
  passesFilter(filters.agents, ...row.agents.map(({ id }) => id)) &&
  passesFilter(filters.creators, row.skill.created_by) &&
  passesFilter(filters.labels, ...row.skill.labels.map(({ id }) => id))

export function sortSkillRows(rows: readonly SkillRow[], field: SkillSortField, direction: 'asc' | 'desc'): SkillRow[] {
  const factor = direction === 'asc' ? 1 : -1
  const { compare } = new Intl.Collator()
  const byName = (one: SkillRow, other: SkillRow) => compare(one.skill.name, other.skill.name)
  const orders: Record<SkillSortField, (one: SkillRow, other: SkillRow) => number> = {
    name: (one, other) => factor * byName(one, other),
    usedBy: (one, other) => factor * (one.agents.length - other.agents.length) || byName(one, other),
    created: (one, other) => factor * (timeOf(one.skill.created_at) - timeOf(other.skill.created_at)),
    updated: (one, other) => factor * (timeOf(one.skill.updated_at) - timeOf(other.skill.updated_at)),
  }
  // Falls back if the stored field comes from another version.
  return rows.toSorted(orders[field] ?? orders.updated)
}

const refreshable = new Set(['clawhub', 'skills_sh', 'github', 'skillhub'])

/** Whether the server can import the skill again from its source. */
export const isRefreshableOrigin = ({ type }: { type: string }): boolean => refreshable.has(type)

/** Recognises the error messages of servers that don't allow two skills with the same name. */
export const isNameConflictError = (message: string): boolean =>
  /\bskill\b.*\balready (?:exists|taken|in use)\b|\bname conflict\b/is.test(message)
