import type {
  IssueEnvironment,
  IssueEnvironmentCommand,
  IssueEnvironments,
} from '@quorvel/core/api/endpoints/environments.ts'
import {
  isDeclaredAs,
  isLive,
  isPinnedCrash,
  pendingAction,
} from '@quorvel/core/issues/environments/environment-rules.ts'
import type { DeclaredEnvironment, DeclaredState, EnvironmentConfig } from './environment-start-menu.tsx'

export type EnvironmentItem =
  | { kind: 'environment'; runtimeId: string | null; env: IssueEnvironment; pinned: boolean }
  | { kind: 'start' | 'failure'; runtimeId: string; command: IssueEnvironmentCommand }

export interface EnvironmentLists {
  live: IssueEnvironment[]
  /** Live environments, recent crashes, and start commands whose environment isn't listed yet. */
  current: EnvironmentItem[]
  ended: EnvironmentItem[]
}

/** Sorts an issue's environments and start commands into what is always shown and what has ended. */
export function listEnvironments(
  { environments, pending_starts, failed_starts }: IssueEnvironments,
  dismissed: ReadonlySet<string>,
): EnvironmentLists {
  const live = environments.filter(isLive)
  const pinned = environments.filter((env) => isPinnedCrash(env, environments))
  const ended = environments.filter((env) => !isLive(env) && !pinned.includes(env))
  const isUnanswered = ({ runtime_id, repo, name, created_at }: IssueEnvironmentCommand) =>
    !live.some(
      (env) => isDeclaredAs(env, runtime_id, repo, name) && Date.parse(env.started_at) >= Date.parse(created_at),
    )
  const environmentItem = (env: IssueEnvironment): EnvironmentItem => ({
    kind: 'environment',
    runtimeId: env.runtime_id,
    env,
    pinned: pinned.includes(env),
  })
  const commandItems = (kind: 'start' | 'failure', commands: readonly IssueEnvironmentCommand[]): EnvironmentItem[] =>
    commands.filter(isUnanswered).map((command) => ({ kind, runtimeId: command.runtime_id, command }))
  return {
    live,
    current: [
      ...[...live, ...pinned].map(environmentItem),
      ...commandItems('start', pending_starts),
      ...commandItems(
        'failure',
        failed_starts.filter(({ id }) => !dismissed.has(id)),
      ),
    ],
    ended: ended.map(environmentItem),
  }
}

/** Returns whether a declared environment can be started or already is. */
export function declaredState(
  { environments, pending_starts }: IssueEnvironments,
  { runtime_id: runtimeId }: EnvironmentConfig,
  { repo, name }: DeclaredEnvironment,
): DeclaredState {
  const isStarting = pending_starts.some(
    (command) => command.runtime_id === runtimeId && command.repo === repo && command.name === name,
  )
  if (isStarting) return 'starting'
  const running = environments.find((env) => isLive(env) && isDeclaredAs(env, runtimeId, repo, name))
  if (!running) return 'available'
  return running.state === 'starting' || pendingAction(running)?.action === 'restart' ? 'starting' : 'running'
}
