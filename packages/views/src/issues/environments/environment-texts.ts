import type { IssueEnvironment, IssueEnvironmentCommand } from '@quorvel/core/api/endpoints/environments.ts'
import { exitCode } from '@quorvel/core/issues/environments/environment-rules.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'

/** Returns the name of the person or agent who has sent a command. */
export type ActorNameOf = (by: Pick<IssueEnvironmentCommand, 'actor_type' | 'actor_id'>) => string

const states = new Set(['starting', 'running', 'stopping', 'stopped', 'exited', 'unreachable'])

/** Falls back to the raw value, because a newer server may send other states. */
export const environmentStateLabel = (state: string, t: Lookup): string =>
  states.has(state) ? t(($) => $.environments.state[state]) : state

/** Text of the second line of an environment, if any. `t` is for the namespace "issues". */
export function environmentMeta(
  environment: IssueEnvironment,
  pending: IssueEnvironmentCommand | undefined,
  t: Lookup,
  timeAgo: (date: string) => string,
  actorName: ActorNameOf,
): string | undefined {
  const { state, origin, detail, ended_at, expires_at, last_seen_at, started_at, last_action } = environment
  const ready = t(($) => $.environments.waiting_ready)
  if (pending?.action === 'stop') return t(($) => $.environments.waiting_machine)
  if (pending?.action === 'restart')
    return `${t(($) => $.environments.restarted_by, { name: actorName(pending) })} · ${ready}`
  if (ended_at) {
    const time = timeAgo(ended_at)
    const code = exitCode(environment)
    if (state === 'exited' && code)
      return `${t(($) => $.environments.exited_ago, { time })} · ${t(($) => $.environments.exit_code, { code })}`
    if (state === 'stopped' && last_action?.action === 'stop' && last_action.status === 'succeeded')
      return `${t(($) => $.environments.stopped_by, { name: actorName(last_action) })} · ${time}`
    if (state === 'stopped' && detail === 'expired') return t(($) => $.environments.stopped_on_expiry)
    return t(($) => $.environments.ended_ago, { time })
  }
  if (state === 'unreachable') return t(($) => $.environments.last_seen, { time: timeAgo(last_seen_at) })
  if (state === 'starting' && origin) {
    const name = actorName(origin)
    const by =
      origin.action === 'restart'
        ? t(($) => $.environments.restarted_by, { name })
        : t(($) => $.environments.started_by, { name })
    return `${by} · ${ready}`
  }
  return expires_at ? undefined : t(($) => $.environments.started_ago, { time: timeAgo(started_at) })
}

export interface EnvironmentExpiry {
  label: string
  /** Whether the environment stops in less than an hour. */
  soon: boolean
}

/** When an environment stops automatically. */
export function environmentExpiry(
  { expires_at }: IssueEnvironment,
  t: Lookup,
  now = Date.now(),
): EnvironmentExpiry | undefined {
  if (!expires_at) return undefined
  const minutes = Math.max(1, Math.round((Date.parse(expires_at) - now) / 60_000))
  if (minutes < 60) return { label: t(($) => $.environments.expires_in_minutes, { count: minutes }), soon: true }
  const hours = Math.round(minutes / 60)
  if (hours < 48) return { label: t(($) => $.environments.expires_in_hours, { count: hours }), soon: false }
  return { label: t(($) => $.environments.expires_in_days, { count: Math.round(hours / 24) }), soon: false }
}
