import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AutoSaveStatus } from '../../settings/auto-save/auto-saver.ts'

/** For several groups of fields that share one indicator: a failure outweighs a save under way, and that a finished one. */
export const combinedSaveStatus = (...statuses: AutoSaveStatus[]): AutoSaveStatus =>
  (['error', 'saving', 'saved'] as const).find((status) => statuses.includes(status)) ?? 'idle'

type Profile = Pick<Agent, 'name' | 'description'>

export const profileDraftsEqual = (left: Profile, right: Profile): boolean =>
  left.name === right.name && left.description === right.description

/** How long the starters stay highlighted for somebody who followed a link to them. */
export const CONVERSATION_STARTERS_FOCUS_FLASH_MS = 1600
