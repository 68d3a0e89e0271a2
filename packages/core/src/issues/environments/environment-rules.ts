import type { IssueEnvironment, IssueEnvironmentCommand } from '../../api/endpoints/environments.ts'
import { displayHost } from './environment-address.ts'

const liveStates = new Set(['starting', 'running', 'unreachable'])
const controls = new Set(['start', 'stop', 'restart'])
const RECENT_FAILURE_MS = 3_600_000
const PINNED_CRASH_MS = 86_400_000

export const isLive = ({ state }: IssueEnvironment): boolean => liveStates.has(state)

/**
 * Whether the environment is declared in the repository's configuration. Others were found because they listen on a
 * port.
 */
export const isDeclared = ({ source }: IssueEnvironment): boolean => source === 'config'

export const isDesktopApp = ({ kind }: IssueEnvironment): boolean => kind === 'app'

/** The command that the machine hasn't answered yet. */
export const pendingAction = ({ pending_action }: IssueEnvironment): IssueEnvironmentCommand | undefined =>
  pending_action?.status === 'pending' ? pending_action : undefined

/** The latest command, if it has failed within the last hour. */
export function recentFailure(
  { last_action }: IssueEnvironment,
  now = Date.now(),
): IssueEnvironmentCommand | undefined {
  if (!last_action || !controls.has(last_action.action)) return undefined
  if (last_action.status !== 'failed' && last_action.status !== 'expired') return undefined
  const endedAt = Date.parse(last_action.completed_at ?? last_action.created_at)
  return now - endedAt <= RECENT_FAILURE_MS ? last_action : undefined
}

export const exitCode = ({ exit_code }: IssueEnvironment): number | null => exit_code

/** Whether a live or ended environment was started from this declaration on this machine. */
export const isDeclaredAs = (
  environment: IssueEnvironment,
  runtimeId: string | null,
  repo: string,
  name: string,
): boolean =>
  isDeclared(environment) &&
  environment.runtime_id === runtimeId &&
  environment.repo === repo &&
  environment.name === name

/** Title of an environment: the address of a server that was found, else the name. */
export const environmentTitle = (environment: IssueEnvironment): string =>
  !isDeclared(environment) && !isDesktopApp(environment) && environment.url
    ? displayHost(environment.url)
    : environment.name

/** Whether an ended environment crashed and hasn't been replaced since. `all` are the issue's environments. */
export function isPinnedCrash(
  environment: IssueEnvironment,
  all: readonly IssueEnvironment[],
  now = Date.now(),
): boolean {
  const { id, state, ended_at, excerpt, runtime_id, repo, name } = environment
  if (!isDeclared(environment) || state !== 'exited' || !ended_at) return false
  const code = exitCode(environment)
  if (code === 0 || (code === null && !excerpt)) return false
  const endedAt = Date.parse(ended_at)
  if (now - endedAt > PINNED_CRASH_MS) return false
  return !all.some(
    (other) =>
      other.id !== id && isDeclaredAs(other, runtime_id, repo, name) && Date.parse(other.started_at) >= endedAt,
  )
}
