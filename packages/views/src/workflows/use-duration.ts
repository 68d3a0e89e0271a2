import { useT } from '@quorvel/core/lib/use-t.ts'

/** Returns a function that formats the time since a date in whole minutes or hours. */
export function useDuration(): (startedAt: string | undefined) => string {
  const { t } = useT('issues')
  return (startedAt) => {
    const minutes = startedAt ? Math.floor((Date.now() - Date.parse(startedAt)) / 60_000) : 0
    if (!(minutes >= 1)) return t(($) => $.workflows.confirm.under_minute)
    if (minutes < 60) return t(($) => $.workflows.confirm.minutes, { count: minutes })
    return t(($) => $.workflows.confirm.hours, { count: Math.floor(minutes / 60) })
  }
}
