/*
 * Runs a bulk import in passes and publishes its progress in a store. `start` sends the chosen
 * skills through a few parallel workers. If names are already taken, the phase becomes
 * "resolving", with a default choice for each conflict. `applyResolutions` then sends those skills
 * again, one at a time, and returns to "resolving" while conflicts are left. Both passes share one
 * cancel flag, and both refresh the caches when they end.
 */
import type { QueryClient } from '@tanstack/react-query'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { LocalSkillImport, RuntimeLocalSkillImportRequest, Skill } from '../api/endpoints/skills.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { messageOf } from '../lib/message-of.ts'
import { api } from '../api/client.ts'
import { runtimeLocalSkillsKeys } from '../runtimes/keys.ts'
import { resolveRuntimeLocalSkillImport } from '../runtimes/local-skills.ts'
import { refreshSkillsAndAgents } from './skill-cache.ts'
import { skillKeys } from './skill-data.ts'
import { isNameConflictError } from './skill-list.ts'

/** Each import is a job on the machine that the page polls, so their number is limited. */
const IMPORT_CONCURRENCY = 3

export type RuntimeSkillImportConflict = NonNullable<LocalSkillImport['conflict']>

export interface BulkImportResult {
  /** The skill's key on the machine. */
  key: string
  name: string
  /** The description that was sent. */
  description?: string
  status: 'created' | 'updated' | 'conflict' | 'skipped' | 'failed'
  conflict?: RuntimeSkillImportConflict
  skill?: Skill
  /** The import's error. */
  error?: unknown
  note?: 'name_still_exists' | 'missing_resolution'
}

export interface BulkImportState {
  phase: 'idle' | 'importing' | 'resolving' | 'done' | 'cancelled'
  /** The number of skills in the current pass, or in the last one if none is running. */
  total: number
  completed: number
  /** The number of skills in the first pass. */
  selectedCount: number
  results: readonly BulkImportResult[]
}

export interface ConflictResolution {
  action: 'overwrite' | 'rename' | 'skip'
  /** The new name for the action "rename". Kept even if another action is selected. */
  renameName: string
}
export type ConflictResolutions = Readonly<Record<string, ConflictResolution>>

export type ConflictingResult = BulkImportResult & { conflict: RuntimeSkillImportConflict }

export const INITIAL_BULK_STATE: BulkImportState = {
  phase: 'idle',
  total: 0,
  completed: 0,
  selectedCount: 0,
  results: [],
}

/**
 * A result with the status "conflict" but without conflict data is left out, since nothing could
 * be decided about it.
 */
export const pendingConflicts = (results: readonly BulkImportResult[]): ConflictingResult[] =>
  results.filter((result): result is ConflictingResult => result.status === 'conflict' && result.conflict !== undefined)

/** Adds or increments a suffix: "tone" becomes "tone-2", and "tone-2" becomes "tone-3". */
export function defaultRenameName(name: string): string {
  // Without a match, `stem` falls back to the whole name. A number with more than six digits
  // counts as part of the name, so "x-1234567" becomes "x-1234567-2". Leading zeros are lost:
  // "v-09" becomes "v-10".
  const [, stem = name, number] = /^(.*)-(\d{1,6})$/s.exec(name) ?? []
  return `${stem}-${number === undefined ? 2 : Number(number) + 1}`
}

export const defaultResolution = ({ name, conflict }: ConflictingResult): ConflictResolution => ({
  action: conflict.can_overwrite ? 'overwrite' : 'rename',
  renameName: defaultRenameName(name),
})

const isValid = (resolution: ConflictResolution | undefined, { conflict }: ConflictingResult): boolean => {
  if (!resolution) return false
  // A stored choice may ask for an overwrite that this user isn't allowed to make.
  if (resolution.action === 'overwrite') return conflict.can_overwrite
  return resolution.action === 'skip' || resolution.renameName.trim() !== ''
}

export function canApplyConflictResolutions(
  results: readonly BulkImportResult[],
  resolutions: ConflictResolutions,
): boolean {
  const conflicts = pendingConflicts(results)
  // The length is checked because `every` is true for an empty list.
  return conflicts.length > 0 && conflicts.every((conflict) => isValid(resolutions[conflict.key], conflict))
}

/**
 * `name` is sent to the server. `listedName` is only used to label the result if the import
 * throws.
 */
type Chosen = Pick<RuntimeLocalSkillImportRequest, 'name' | 'description'> & { key: string; listedName: string }

export interface RuntimeSkillImport {
  state: StoreApi<BulkImportState & { resolutions: ConflictResolutions }>
  start: (chosen: readonly Chosen[]) => Promise<void>
  /** Imports that have already started are completed. */
  cancel: () => void
  setResolutions: (resolutions: ConflictResolutions) => void
  /** Resolves all conflicts one after another. `overrides` have priority over the stored choices. */
  applyResolutions: (overrides?: ConflictResolutions) => Promise<void>
}

interface ImportPlace {
  runtimeId: string
  ws: string
  client: QueryClient
}

/** Imports skills from a runtime's machine. Continues after the dialog that started it has closed. */
export function createRuntimeSkillImport({ runtimeId, ws, client }: ImportPlace): RuntimeSkillImport {
  const state: RuntimeSkillImport['state'] = createStore(() => ({ ...INITIAL_BULK_STATE, resolutions: {} }))
  // Read before each job is taken. Each new pass resets it, so a cancelled pass doesn't block the
  // next one.
  let isCancelled = false

  const here = api.here()
  const importOne = (request: Omit<RuntimeLocalSkillImportRequest, 'supports_conflict'>) =>
    resolveRuntimeLocalSkillImport(runtimeId, { ...request, supports_conflict: true }, here)

  // Also needed after a cancelled pass, because jobs that had already started may have created
  // skills.
  function refreshImportedSkills() {
    const { results } = state.getState()
    for (const { skill } of results) if (skill) writeEntry<Skill>(client, skillKeys.one(ws, skill.id), skill)
    refresh(client, runtimeLocalSkillsKeys.forRuntime(runtimeId))
    refreshSkillsAndAgents(client, ws)
  }

  async function importChosen({ key, listedName, name, description }: Chosen): Promise<BulkImportResult> {
    const sent = { ...(description && { description }) }
    try {
      const outcome = await importOne({ skill_key: key, name, ...sent })
      if (outcome.status === 'conflict') return { key, name, ...sent, ...outcome }
      return { key, name: outcome.skill.name || name, ...sent, ...outcome }
    } catch (error) {
      // An error about a taken name carries no conflict data, so no choice can be offered and the
      // skill counts as skipped. Errors become results here, because a rejected worker would end
      // `start` before the caches are refreshed and the final phase is set.
      const status = isNameConflictError(messageOf(error)) ? 'skipped' : 'failed'
      return { key, name: listedName, ...sent, status, error }
    }
  }

  // The old conflict, error and note are taken out first, so that they can't remain in the settled
  // result.
  async function settle(
    { conflict, error: _error, note: _note, ...result }: ConflictingResult,
    resolution: ConflictResolution | undefined,
  ): Promise<BulkImportResult> {
    if (!resolution) return { ...result, status: 'failed', note: 'missing_resolution' }
    if (resolution.action === 'skip') return { ...result, status: 'skipped' }
    const isOverwrite = resolution.action === 'overwrite'
    const name = isOverwrite ? result.name : resolution.renameName.trim()
    try {
      // A rename sends no action, so the server can report that the new name is taken too.
      const outcome = await importOne({
        skill_key: result.key,
        name,
        ...(result.description && { description: result.description }),
        ...(isOverwrite && { action: 'overwrite', target_skill_id: conflict.existing_skill_id }),
      })
      // Keeps the name that was just tried, so that the next suggestion goes on from it: after
      // "locked-2" comes "locked-3".
      if (outcome.status === 'conflict') return { ...result, name, ...outcome, note: 'name_still_exists' }
      return { ...result, name: outcome.skill.name || result.name, ...outcome }
    } catch (error) {
      return { ...result, status: 'failed', error }
    }
  }

  return {
    state,

    async start(chosen) {
      isCancelled = false
      const total = chosen.length
      state.setState({ ...INITIAL_BULK_STATE, phase: 'importing', total, selectedCount: total, resolutions: {} })
      // A copy, because the workers empty this queue. `shift` runs without interruption, so no two
      // workers get the same skill.
      const waiting = [...chosen]
      const work = async () => {
        for (;;) {
          const next = isCancelled ? undefined : waiting.shift()
          if (!next) return
          const result = await importChosen(next)
          // Uses the updater form, because other workers may have added results while this job was
          // running.
          state.setState(({ completed, results }) => ({ completed: completed + 1, results: [...results, result] }))
        }
      }
      await Promise.all(Array.from({ length: IMPORT_CONCURRENCY }, work))
      refreshImportedSkills()
      const conflicts = pendingConflicts(state.getState().results)
      // Cancelling takes priority over open conflicts. They stay in the results, but can't be
      // applied in this phase.
      if (isCancelled || conflicts.length === 0) state.setState({ phase: isCancelled ? 'cancelled' : 'done' })
      else
        state.setState({
          phase: 'resolving',
          resolutions: Object.fromEntries(conflicts.map((conflict) => [conflict.key, defaultResolution(conflict)])),
        })
    },

    cancel() {
      // Only sets the flag. The phase changes when the running jobs are finished and the pass
      // ends.
      isCancelled = true
    },

    setResolutions: (changed) => state.setState(({ resolutions }) => ({ resolutions: { ...resolutions, ...changed } })),

    async applyResolutions(overrides = {}) {
      const conflicts = pendingConflicts(state.getState().results)
      // The phase is set to "importing" before the first await, so a second call during a pass
      // stops here.
      if (conflicts.length === 0 || state.getState().phase !== 'resolving') return
      isCancelled = false
      state.setState({ phase: 'importing', total: conflicts.length, completed: 0 })
      for (const conflict of conflicts) {
        if (isCancelled) break
        // The stored choice is read when the skill's turn comes, so changes made during the pass
        // still apply to the skills that are waiting.
        const settled = await settle(conflict, overrides[conflict.key] ?? state.getState().resolutions[conflict.key])
        const [again] = pendingConflicts([settled])
        // Replaces the result at its position, so the list keeps its order. A repeated conflict
        // gets a new default in place of the choice that failed.
        state.setState(({ completed, results, resolutions }) => ({
          completed: completed + 1,
          results: results.map((result) => (result.key === settled.key ? settled : result)),
          resolutions: again ? { ...resolutions, [again.key]: defaultResolution(again) } : resolutions,
        }))
      }
      refreshImportedSkills()
      const isOpen = pendingConflicts(state.getState().results).length > 0
      state.setState({ phase: isCancelled ? 'cancelled' : isOpen ? 'resolving' : 'done' })
    },
  }
}
