import type { Skill, SkillOrigin } from '../api/endpoints/skills.ts'

/** Skills without an origin were written in the workspace. */
export const readOrigin = ({ origin }: Pick<Skill, 'origin'>): SkillOrigin =>
  origin?.type ? origin : { type: 'manual' }

/** The URL of a skill's source. Undefined unless it starts with http or https, because it is rendered as a link. */
export function originSourceUrl({ source_url }: SkillOrigin): string | undefined {
  const address = source_url?.trim()
  return address && /^https?:\/\//i.test(address) && URL.canParse(address) ? address : undefined
}
