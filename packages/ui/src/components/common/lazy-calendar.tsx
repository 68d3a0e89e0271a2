import { lazy, Suspense } from 'react'
import type { CalendarProps } from '../ui/calendar.tsx'
import { Skeleton } from '../ui/skeleton.tsx'

const Calendar = lazy(async () => ({ default: (await import('../ui/calendar.tsx')).Calendar }))

/** The date picker, loaded when it first shows. */
export function LazyCalendar(props: CalendarProps) {
  return (
    <Suspense fallback={<Skeleton className="m-3 h-[17.5rem] w-56 bg-transparent" />}>
      <Calendar {...props} />
    </Suspense>
  )
}
