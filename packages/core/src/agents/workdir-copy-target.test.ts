/*
 * Checks which run, and which of its directories, supplies the path to copy.
 */
import { expect, it } from 'vitest'
import { resolveWorkdirCopyTarget } from './workdir-copy-target.ts'

/**
 * The path has to come out without the spaces around it.
 */
const running = { status: 'running', created_at: '2026-01-01', work_dir: ' /runs/1 ', branch_name: ' ' } as const
const ended = { status: 'completed', created_at: '2026-01-02', durable_work_dir: '/projects/a' } as const

// In the last row the newer run hasn't ended, so its durable directory doesn't count. It has no
// other, and the older run supplies the path.
it.each([
  { when: 'nothing ran', runs: undefined, path: undefined },
  { when: 'the latest run has cleared up', runs: [running, ended], path: '/projects/a' },
  { when: 'it went on', runs: [ended, { ...running, created_at: '2026-01-03' }], path: '/runs/1' },
  {
    when: 'it left nothing but its own',
    runs: [{ ...ended, durable_work_dir: ' ', work_dir: '/runs/2' }],
    path: '/runs/2',
  },
  { when: 'its project’s is not final', runs: [running, { ...ended, status: 'running' as const }], path: '/runs/1' },
])('is $path when $when', ({ runs, path }) => expect(resolveWorkdirCopyTarget(runs)?.path).toBe(path))
