import type { Skill, SkillOrigin } from '../api/endpoints/skills.ts'

/** Where a skill came from. One without an origin was written in the workspace. */
export const readOrigin = ({ origin }: Pick<Skill, 'origin'>): SkillOrigin =>
  origin?.type ? origin : { type: 'manual' }

/** The page that a skill was imported from. An address that a browser would run as code is none. */
export function originSourceUrl({ source_url }: SkillOrigin): string | undefined {
  const address = source_url?.trim()
  return address && /^https?:\/\//i.test(address) && URL.canParse(address) ? address : undefined
}
