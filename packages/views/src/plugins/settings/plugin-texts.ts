/*
 * Turns the raw permission names and cron expressions of plugins into translated text. Input that
 * isn't recognised gets a general text instead of an error, so callers can pass on whatever a
 * plugin declares.
 */
import type { Lookup } from '@quorvel/core/lib/use-t.ts'

const SCOPE_TEXTS = {
  'issues:read': 'issues_read',
  'issues:write': 'issues_write',
  'comments:read': 'comments_read',
  'comments:write': 'comments_write',
  'tasks:read': 'tasks_read',
  'tasks:write': 'tasks_write',
  'agents:read': 'agents_read',
  'members:read': 'members_read',
  'storage:user': 'storage_user',
  'storage:workspace': 'storage_workspace',
} as const

const NET = 'net:'

/** Describes a permission. `t` must belong to the namespace "settings". */
export function scopeDescription(scope: string, t: Lookup): string {
  // The domain is whatever follows the prefix: "net:example.com" gives "example.com".
  if (scope.startsWith(NET)) return t(($) => $.plugins.scopes.net, { domain: scope.slice(NET.length) })
  // Looks at own keys only, so a scope named "toString" counts as unknown and doesn't find an
  // inherited property.
  const name = Object.hasOwn(SCOPE_TEXTS, scope) ? SCOPE_TEXTS[scope as keyof typeof SCOPE_TEXTS] : 'unknown'
  return t(($) => $.plugins.scopes[name])
}

/** Describes common cron schedules in words. */
export function scheduleFrequency(cron: string, t: Lookup): string {
  const fields = cron.trim().split(/\s+/)
  const [minute = '', hour = ''] = fields
  // Tells whether all fields from a position on are "*", and only for expressions of exactly five
  // fields.
  const anyFrom = (at: number) => fields.length === 5 && fields.slice(at).every((field) => field === '*')
  const isNumber = (field: string) => /^\d+$/.test(field)
  const every = /^\*\/(\d+)$/.exec(minute)
  if (every && anyFrom(1)) return t(($) => $.plugins.schedule.frequency_minutes, { count: Number(every[1]) })
  if (isNumber(minute) && anyFrom(1)) return t(($) => $.plugins.schedule.frequency_hourly, { minute })
  if (isNumber(minute) && isNumber(hour) && anyFrom(2)) {
    // "5 9 * * *" becomes 09:05, while "0 9 * * 1" fails the check above and counts as custom.
    const time = { hour: hour.padStart(2, '0'), minute: minute.padStart(2, '0') }
    return t(($) => $.plugins.schedule.frequency_daily, time)
  }
  return t(($) => $.plugins.schedule.frequency_custom)
}
