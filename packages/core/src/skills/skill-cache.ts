import type { QueryClient } from '@tanstack/react-query'
import type { Skill, SkillSummary } from '../api/endpoints/skills.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { skillKeys } from './skill-data.ts'

/** Agents carry the names of their skills. */
export function refreshSkillsAndAgents(client: QueryClient, ws: string): void {
  refresh(client, workspaceKeys.skills(ws))
  refresh(client, workspaceKeys.agents(ws))
}

/** Shows a new skill in the list, and on its page as soon as that opens. */
export function seedAfterCreate(client: QueryClient, ws: string, skill: Skill): void {
  writeEntry<Skill>(client, skillKeys.one(ws, skill.id), skill)
  // A list that was never loaded stays so, or one skill would pass for all of them.
  writeEntry<SkillSummary[]>(
    client,
    workspaceKeys.skills(ws),
    (held) => held && [...held.filter(({ id }) => id !== skill.id), skill],
  )
  refresh(client, workspaceKeys.skills(ws), { exact: true })
}

/**
 * Takes over the response to a save, a restore or a refresh from the source. False when it is about another skill, which the server may
 * have merged this one into: then the page reads its own again.
 */
export function receiveSkill(client: QueryClient, ws: string, id: string, answer: Skill): boolean {
  const isSame = answer.id === id
  if (isSame) writeEntry<Skill>(client, skillKeys.one(ws, id), answer)
  else refresh(client, skillKeys.one(ws, id), { exact: true })
  refresh(client, workspaceKeys.skills(ws), { exact: true })
  refresh(client, workspaceKeys.agents(ws))
  return isSame
}
