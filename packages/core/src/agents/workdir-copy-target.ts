import type { AgentTask } from '../types/task.ts'
import { isEndedTaskStatus } from './latest-run.ts'

/** The last directory in which an agent worked, for copying its path. */
export interface WorkdirCopyTarget {
  path: string
  relativePath?: string
  branchName?: string
  source: 'durable_project_directory' | 'task_workdir'
}

type Run = Pick<
  AgentTask,
  | 'status'
  | 'created_at'
  | 'work_dir'
  | 'relative_work_dir'
  | 'durable_work_dir'
  | 'relative_durable_work_dir'
  | 'branch_name'
>

const trimmed = (text: string | undefined) => text?.trim() || undefined

/** The directory that is kept when the run's own one is deleted. A run uses it only after it has ended. */
const durableOf = (run: Run) => (isEndedTaskStatus(run.status) ? trimmed(run.durable_work_dir) : undefined)

export function resolveWorkdirCopyTarget(tasks: readonly Run[] | undefined): WorkdirCopyTarget | undefined {
  let latest: Run | undefined
  for (const run of tasks ?? []) {
    const hasPlace = trimmed(run.work_dir) !== undefined || durableOf(run) !== undefined
    if (hasPlace && (!latest || run.created_at > latest.created_at)) latest = run
  }
  if (!latest) return undefined
  const branchName = trimmed(latest.branch_name)
  const durable = durableOf(latest)
  return durable === undefined
    ? {
        path: latest.work_dir!.trim(),
        relativePath: trimmed(latest.relative_work_dir),
        branchName,
        source: 'task_workdir',
      }
    : {
        path: durable,
        relativePath: trimmed(latest.relative_durable_work_dir),
        branchName,
        source: 'durable_project_directory',
      }
}
