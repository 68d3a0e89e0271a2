import { useLocale } from '@quorvel/core/lib/use-t.ts'
import { useMemo, useState } from 'react'
import { startOfDay } from './issue-run-timeline.ts'

const clock = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const
const day = { month: 'short', day: 'numeric' } as const

/** Date and time formats of the run history, in local time. */
export function useRunTimeFormats() {
  const locale = useLocale()
  return useMemo(() => {
    const formatter = (options: Intl.DateTimeFormatOptions) => {
      const format = new Intl.DateTimeFormat(locale, options)
      return (ms: number) => format.format(ms)
    }
    return {
      time: formatter(clock),
      date: formatter(day),
      weekday: formatter({ weekday: 'short', ...day }),
      dateAndTime: formatter({ ...day, ...clock }),
    }
  }, [locale])
}

/** Text for durations below a second. */
export const UNDER_A_SECOND = '<1s'

/** Midnight of the day on which the component mounted. */
export const useStartOfToday = (): number => useState(() => startOfDay(Date.now()))[0]
