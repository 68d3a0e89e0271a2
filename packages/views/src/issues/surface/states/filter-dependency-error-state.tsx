import { useT } from '@quorvel/core/lib/use-t.ts'
import { LoadFailed } from '../../../layout/collection-list/collection-page-state.tsx'
import type { FilterDependencyError } from '../controller/issue-surface-controller.ts'

interface FilterDependencyErrorStateProps {
  kind: FilterDependencyError['kind']
  onRetry: () => void
}

/**
 * Says which data could not be loaded, and offers a retry. Shown instead of the empty state, because there may be
 * matching issues.
 */
export function FilterDependencyErrorState({ kind, onRetry }: FilterDependencyErrorStateProps) {
  const { t } = useT('issues')
  const texts: Record<FilterDependencyError['kind'], { title: string; description?: string }> = {
    working: { title: t(($) => $.working_filter_error.title) },
    unread: { title: t(($) => $.unread_filter_error.title) },
    relation: { title: t(($) => $.relation_filter_error.title), description: t(($) => $.relation_filter_error.hint) },
    status: { title: t(($) => $.status_catalog_error.title), description: t(($) => $.status_catalog_error.hint) },
    issues: { title: t(($) => $.load_error.title) },
  }
  return (
    <LoadFailed
      tone="warning"
      className="flex-1"
      {...texts[kind]}
      retryLabel={t(($) => $.status_catalog_error.retry)}
      onRetry={onRetry}
    />
  )
}
