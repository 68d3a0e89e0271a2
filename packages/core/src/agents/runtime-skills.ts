import type { RuntimeCapabilities } from '../runtimes/local-skills.ts'
import type { DisabledRuntimeSkill } from '../types/agent.ts'

/** A skill installed on a runtime's machine. */
export type RuntimeLocalSkill = RuntimeCapabilities['skills'][number]

type Place = Pick<RuntimeLocalSkill, 'provider' | 'root' | 'key' | 'plugin'>

/** Identifies a skill among those of one runtime. */
export const runtimeSkillIdentity = ({ provider, root = '', plugin = '', key }: Place): string =>
  JSON.stringify([provider, root, plugin, key])

/** Whether a machine's skill is switched off for an agent on this runtime. */
export const isRuntimeSkillDisabled = (
  disabledSkills: readonly DisabledRuntimeSkill[] | undefined,
  runtimeId: string | undefined,
  skill: Place,
): boolean =>
  Boolean(runtimeId && skill.root) &&
  (disabledSkills ?? []).some(
    (disabled) => disabled.runtime_id === runtimeId && runtimeSkillIdentity(disabled) === runtimeSkillIdentity(skill),
  )
