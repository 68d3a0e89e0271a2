import type { DaemonState } from '@quorvel/core/desktop/bridge.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'

/** The colour of the status dot. */
export const DAEMON_STATE_COLORS: Record<DaemonState, string> = {
  running: 'bg-success',
  starting: 'bg-info',
  installing_cli: 'bg-info',
  stopping: 'bg-faint-foreground',
  stopped: 'bg-faint-foreground',
  recovery_paused: 'bg-warning',
  cli_not_found: 'bg-warning',
  auth_expired: 'bg-destructive',
}

/** `t` must look up texts of the "settings" namespace. */
export const daemonStateLabel = (state: DaemonState, t: Lookup): string => t(($) => $.desktop.daemon[`state_${state}`])

const units = { d: 'day', h: 'hour', m: 'minute' } as const

/**
 * Formats an uptime such as "26h3m12.5s". Seconds are shown only for the first minute. Returns an empty string for
 * less than a second.
 */
export function formatUptime(uptime: string, language?: string): string {
  const parts = [...uptime.matchAll(/(\d+(?:\.\d+)?)(d|h|ms|m|s)/g)]
  if (parts.length === 0) return uptime
  const text = (amount: string, unit: string) =>
    new Intl.NumberFormat(language, { style: 'unit', unit, unitDisplay: 'short' }).format(Math.floor(Number(amount)))
  const long = parts.flatMap(([, amount = '', unit = '']) =>
    unit in units && Number(amount) > 0 ? [text(amount, units[unit as keyof typeof units])] : [],
  )
  const seconds = parts.find(([, amount, unit]) => unit === 's' && Number(amount) >= 1)?.[1]
  return long.length > 0 ? long.join(' ') : seconds ? text(seconds, 'second') : ''
}
