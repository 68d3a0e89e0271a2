import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import type { CalendarProps } from './calendar.tsx'
import { Skeleton } from './skeleton.tsx'

/** The date picker, loaded on first use. */
export const LazyCalendar = lazyComponent<CalendarProps>(
  async () => ({ default: (await import('./calendar.tsx')).Calendar }),
  () => <Skeleton className="m-3 h-[17.5rem] w-56 bg-transparent" />,
)
