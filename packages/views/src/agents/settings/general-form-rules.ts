import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AutoSaveStatus } from '../../settings/auto-save/auto-saver.ts'

/** Merges the statuses of several auto-saved field groups into one indicator. */
export const combinedSaveStatus = (...statuses: AutoSaveStatus[]): AutoSaveStatus =>
  (['error', 'saving', 'saved'] as const).find((status) => statuses.includes(status)) ?? 'idle'

type Profile = Pick<Agent, 'name' | 'description'>

export const profileDraftsEqual = (left: Profile, right: Profile): boolean =>
  left.name === right.name && left.description === right.description

/** How long the starters editor stays highlighted after opening a link to it. */
export const CONVERSATION_STARTERS_FOCUS_FLASH_MS = 1600
