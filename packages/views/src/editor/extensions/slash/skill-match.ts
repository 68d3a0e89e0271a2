import type { SkillEntry } from './quick-action-menu.ts'

export const NO_MATCH = 4

/** Returns how well a skill matches a lower-case query. 0 is best. */
export function skillMatchRank({ name, description = '' }: SkillEntry, query: string): number {
  const title = name.toLowerCase()
  if (title === query) return 0
  if (title.startsWith(query)) return 1
  if (title.includes(query)) return 2
  return description.toLowerCase().includes(query) ? 3 : NO_MATCH
}

/** Returns the matching skills, best first. Equally good ones keep their order. */
export function rankSkillMatches<Skill extends SkillEntry>(skills: readonly Skill[], query: string): Skill[] {
  if (query === '') return [...skills]
  return skills
    .map((skill) => ({ skill, rank: skillMatchRank(skill, query) }))
    .filter(({ rank }) => rank < NO_MATCH)
    .toSorted((a, b) => a.rank - b.rank)
    .map(({ skill }) => skill)
}
