/*
 * Runs whole imports against a fake server that keeps a set of taken names and reports a conflict
 * for them. The tests compare the phase and one line per result after each pass, which shows how
 * conflicts move from the first pass to the later ones.
 */
import { QueryClient } from '@tanstack/react-query'
import { expect, it, vi } from 'vitest'
import type { RuntimeLocalSkillImportRequest } from '../api/endpoints/skills.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { canApplyConflictResolutions, createRuntimeSkillImport, defaultRenameName } from './runtime-skill-import.ts'

/** A workspace that already has these skills. The one called "locked" belongs to somebody else. */
function openImport(taken: string[]) {
  const held = new Set(taken)
  let running = 0
  let most = 0
  const initiateImportLocalSkill = vi.fn(async (_runtime: string, request: RuntimeLocalSkillImportRequest) => {
    // Counted up before the await and down after it, so that overlapping jobs raise the maximum.
    most = Math.max(most, (running += 1))
    await Promise.resolve()
    running -= 1
    const { name, action } = request
    if (name === 'broken') return { id: '1', status: 'failed', error: 'No SKILL.md' }
    const conflict = { existing_skill_id: `id-${name}`, existing_created_by: null, can_overwrite: name !== 'locked' }
    // A taken name is refused only without an action. A rename to a taken name therefore conflicts
    // again, whereas an overwrite goes through.
    if (held.has(name) && !action) return { id: '1', status: 'conflict', conflict }
    held.add(name)
    return { id: '1', status: 'completed', action, skill: { id: `id-${name}`, name } }
  })
  useFakeApi({ initiateImportLocalSkill })
  const run = createRuntimeSkillImport({ runtimeId: 'r', ws: 'w', client: new QueryClient() })
  const start = (...keys: string[]) =>
    run.start(keys.map((key) => ({ key, name: key, listedName: key, description: '' })))
  const outcome = () => {
    const { phase, results } = run.state.getState()
    const told = results.map(({ key, name, status, note }) => [key, name, status, ...(note ? [note] : [])].join(' '))
    // Sorted, because the results of the first pass are stored in the order in which the jobs
    // finish.
    return [phase, ...told.toSorted()]
  }
  return { run, start, outcome, initiateImportLocalSkill, most: () => most }
}

it('imports with few jobs at a time, and then settles the conflicts one by one', async () => {
  const { run, start, outcome, most, initiateImportLocalSkill } = openImport(['b', 'locked', 'locked-2', 'd'])
  await start('a', 'b', 'locked', 'd', 'broken')
  expect(most()).toBe(3)
  expect(outcome()).toEqual([
    'resolving',
    'a a created',
    'b b conflict',
    'broken broken failed',
    'd d conflict',
    'locked locked conflict',
  ])
  const { resolutions } = run.state.getState()
  expect(resolutions['locked']).toEqual({ action: 'rename', renameName: 'locked-2' })

  // Merged into the defaults, so "b" keeps its overwrite and "locked" its rename to "locked-2",
  // which is taken as well.
  run.setResolutions({ d: { action: 'skip', renameName: '' } })
  await run.applyResolutions()
  expect(initiateImportLocalSkill).toHaveBeenCalledWith('r', {
    skill_key: 'b',
    name: 'b',
    supports_conflict: true,
    action: 'overwrite',
    target_skill_id: 'id-b',
  })
  expect(outcome()).toEqual([
    'resolving',
    'a a created',
    'b b updated',
    'broken broken failed',
    'd d skipped',
    'locked locked-2 conflict name_still_exists',
  ])
  await run.applyResolutions({ locked: { action: 'rename', renameName: ' locked-3 ' } })
  expect(outcome()).toContain('locked locked-3 created')
  // The last pass had only one conflict to settle, but five skills were selected at first.
  expect(run.state.getState()).toMatchObject({ phase: 'done', total: 1, selectedCount: 5 })
})

it('starts nothing more once it is cancelled, and asks about no conflict', async () => {
  const { run, start, outcome } = openImport(['a'])
  // `start` runs up to its first await before it returns. The three workers have therefore already
  // taken "a", "b" and "c" when `cancel` is called, and "d" and "e" stay in the queue.
  const pass = start('a', 'b', 'c', 'd', 'e')
  run.cancel()
  await pass
  expect(outcome()).toEqual(['cancelled', 'a a conflict', 'b b created', 'c c created'])
})

it('applies only choices that can work', () => {
  const conflict = { existing_skill_id: 'x', existing_created_by: null, can_overwrite: false }
  const results = [{ key: 'a', name: 'a', status: 'conflict', conflict } as const]
  // The default name is blank, and names are trimmed before the check, so a rename without a name
  // is refused.
  const canApply = (action: 'overwrite' | 'rename' | 'skip', renameName = '  ') =>
    canApplyConflictResolutions(results, { a: { action, renameName } })
  expect([canApply('overwrite'), canApply('rename'), canApply('rename', 'b'), canApply('skip')]).toEqual([
    false,
    false,
    true,
    true,
  ])
  expect(canApplyConflictResolutions(results, {})).toBe(false)
  expect(['tone', 'tone-2', 'v-09'].map(defaultRenameName)).toEqual(['tone-2', 'tone-3', 'v-10'])
})
