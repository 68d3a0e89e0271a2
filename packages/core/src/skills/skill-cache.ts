import type { QueryClient } from '@tanstack/react-query'
import type { Skill, SkillSummary } from '../api/endpoints/skills.ts'
import { interruptFetches, refresh, writeEntry } from '../cache/entries.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { skillKeys } from './skill-data.ts'

/** Agents contain the names of their skills. */
export function refreshSkillsAndAgents(client: QueryClient, ws: string): void {
  refresh(client, workspaceKeys.skills(ws))
  refresh(client, workspaceKeys.agents(ws))
}

/** Adds a new skill to the cached list, and caches its details so that its page opens immediately. */
export function seedAfterCreate(client: QueryClient, ws: string, skill: Skill): void {
  writeEntry<Skill>(client, skillKeys.one(ws, skill.id), skill)
  // A list that isn't cached stays uncached, because a list with only this skill would look complete.
  writeEntry<SkillSummary[]>(
    client,
    workspaceKeys.skills(ws),
    (held) => held && [...held.filter(({ id }) => id !== skill.id), skill],
  )
  refresh(client, workspaceKeys.skills(ws), { exact: true })
}

/**
 * Writes the response of a save, restore or refresh to the cache. Returns false if the response contains another skill,
 * because the server may have merged the two. The page must then refetch its own.
 */
export function receiveSkill(client: QueryClient, ws: string, id: string, answer: Skill): boolean {
  const isSame = answer.id === id
  if (isSame) {
    // A running fetch may have read the skill before the save.
    const fetches = interruptFetches(client, [skillKeys.one(ws, id)])
    writeEntry<Skill>(client, skillKeys.one(ws, id), answer)
    fetches.resume()
  } else refresh(client, skillKeys.one(ws, id), { exact: true })
  refresh(client, workspaceKeys.skills(ws), { exact: true })
  refresh(client, workspaceKeys.agents(ws))
  return isSame
}
