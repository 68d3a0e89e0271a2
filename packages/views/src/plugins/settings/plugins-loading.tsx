/*
 * Shows a single card-shaped placeholder whose label tells screen readers that plugins are being
 * loaded.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'

export function PluginsLoading() {
  const { t } = useT('settings')
  return (
    <div role="status" aria-label={t(($) => $.plugins.loading)} className="mt-2.5">
      <Skeleton className="h-24 rounded-card" />
    </div>
  )
}
