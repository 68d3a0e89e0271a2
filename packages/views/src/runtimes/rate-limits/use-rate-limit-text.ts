import type { RateLimitWindow } from '@quorvel/core/api/endpoints/usage.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { parseTime } from '@quorvel/core/lib/time-of.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { RateLimitTone, RateLimitWindowView } from '@quorvel/core/usage/rate-limits.ts'

const KINDS = ['session', 'weekly', 'weekly_opus', 'weekly_sonnet'] as const
const kindOf = ({ kind }: RateLimitWindow) => KINDS.find((known) => known === kind) ?? 'generic'

const HOUR = 60
const DAY = 24 * HOUR

/** Returns functions that describe a provider's rate limits in the user's language. */
export function useRateLimitText() {
  const { t } = useT('runtimes')
  const locale = useLocale()
  const timeZone = useViewingTimezone()

  function duration(minutes: number): string {
    if (minutes < HOUR) return t(($) => $.rate_limits.duration_minutes, { minutes: Math.max(1, minutes) })
    const hours = Math.floor(minutes / HOUR)
    if (minutes < DAY) return t(($) => $.rate_limits.duration_hours, { hours, minutes: minutes % HOUR })
    return t(($) => $.rate_limits.duration_days, { days: Math.floor(hours / 24), hours: hours % 24 })
  }

  function timeOf(moment: number): string {
    const part = (options: Intl.DateTimeFormatOptions) =>
      new Intl.DateTimeFormat(locale, { timeZone, ...options }).format(moment)
    return `${part({ weekday: 'short' })} ${part({ hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })}`
  }

  return {
    t,
    windowLabel: (window: RateLimitWindow): string => {
      const kind = kindOf(window)
      const hours = window.window_minutes / HOUR
      return kind === 'session' && hours > 0 && Number.isInteger(hours)
        ? t(($) => $.rate_limits.window_session_hours, { hours })
        : t(($) => $.rate_limits[`window_${kind}`])
    },
    shortLabel: (window: RateLimitWindow): string => t(($) => $.rate_limits[`short_${kindOf(window)}`]),
    reset: ({ window, hasReset, resetsInMinutes }: RateLimitWindowView): string | undefined => {
      if (hasReset) return t(($) => $.rate_limits.reset_since)
      const moment = parseTime(window.resets_at)
      if (resetsInMinutes === undefined || moment === undefined) return undefined
      return resetsInMinutes < DAY
        ? t(($) => $.rate_limits.resets_in, { duration: duration(resetsInMinutes) })
        : t(($) => $.rate_limits.resets_at, { time: timeOf(moment) })
    },
    usage: ({ limited, used }: RateLimitWindowView): string | undefined => {
      if (limited) return t(($) => $.rate_limits.limited)
      return used === undefined ? undefined : t(($) => $.rate_limits.used, { pct: Math.round(used) })
    },
    verdict: (view: RateLimitWindowView): { text: string; tone: RateLimitTone } | undefined => {
      if (view.hasReset) return undefined
      if (view.limited) return { text: t(($) => $.rate_limits.verdict_limited), tone: 'critical' }
      if (view.aheadOfPace !== undefined && view.runsOutInMinutes !== undefined)
        return {
          text: t(($) => $.rate_limits.verdict_ahead, {
            pct: view.aheadOfPace,
            duration: duration(view.runsOutInMinutes),
          }),
          tone: view.tone === 'critical' ? 'critical' : 'warning',
        }
      return view.used === undefined || view.elapsedPercent === undefined
        ? undefined
        : { text: t(($) => $.rate_limits.verdict_on_pace), tone: 'normal' }
    },
    creditBalance: (balance: string): string => {
      const amount = balance.trim() === '' ? Number.NaN : Number(balance)
      return Number.isFinite(amount) ? amount.toLocaleString(locale, { maximumFractionDigits: 2 }) : balance
    },
  }
}
