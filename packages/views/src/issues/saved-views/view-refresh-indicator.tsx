import { cn } from '@quorvel/core/lib/cn.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'

/**
 * A spinner that is visible while a page's issues are being refetched. It appears after a delay, so that a short
 * refresh doesn't show it, and always reserves its space.
 */
export const ViewRefreshIndicator = ({ active }: { active: boolean }) => (
  <span
    aria-hidden
    data-active={active || undefined}
    className={cn('flex size-4 flex-none opacity-0 transition-opacity', active && 'opacity-100 delay-500')}
  >
    {active && <Spinner />}
  </span>
)
