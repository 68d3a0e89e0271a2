import { cn } from '@quorvel/core/lib/cn.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'

/** The star while a page's issues are being refetched. It keeps its place, and a short refresh does not show it. */
export const ViewRefreshIndicator = ({ active }: { active: boolean }) => (
  <span
    aria-hidden
    data-active={active || undefined}
    className={cn('flex size-4 flex-none opacity-0 transition-opacity', active && 'opacity-100 delay-500')}
  >
    {active && <Spinner />}
  </span>
)
