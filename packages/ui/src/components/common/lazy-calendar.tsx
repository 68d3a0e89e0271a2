import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import type { CalendarProps } from '../ui/calendar.tsx'
import { Skeleton } from '../ui/skeleton.tsx'

/** The date picker, whose code is no part of the start. */
export const LazyCalendar = lazyComponent<CalendarProps>(
  async () => ({ default: (await import('../ui/calendar.tsx')).Calendar }),
  () => <Skeleton className="m-3 h-[17.5rem] w-56 bg-transparent" />,
)
