import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { InfiniteScrollSentinel } from './infinite-scroll-sentinel.tsx'

/** The server's page size. A list that fits on one page needs no text to say that it has ended. */
export const PAGINATED_THRESHOLD = 50

export interface ListLoadMoreFooterProps {
  hasMore: boolean
  isLoading: boolean
  total: number
  onLoadMore: () => void
  isError?: boolean
  onRetry?: () => void
  /** The label of the retry button. */
  errorLabel?: string
  /** How far outside the viewport the next page is already requested, as a CSS margin. */
  rootMargin?: string
}

const NOTE = 'flex min-h-8 items-center justify-center gap-2 text-caption text-muted-foreground'

/** The end of a column, section or cell that is loaded in pages. Loads the next page or offers a retry. */
export function ListLoadMoreFooter({
  hasMore,
  isLoading,
  total,
  onLoadMore,
  isError = false,
  onRetry,
  errorLabel,
  rootMargin,
}: ListLoadMoreFooterProps) {
  const { t } = useT('issues')
  if (isError && onRetry)
    return (
      <Button variant="ghost" size="sm" className="w-full" onClick={onRetry}>
        {errorLabel ?? t(($) => $.table.load_more_failed_retry)}
      </Button>
    )
  if (hasMore)
    return (
      <InfiniteScrollSentinel
        onVisible={onLoadMore}
        loading={isLoading}
        rootMargin={rootMargin}
        label={t(($) => $.table.loading_branch)}
        className={NOTE}
      />
    )
  return total > PAGINATED_THRESHOLD ? <p className={NOTE}>{t(($) => $.table.no_more)}</p> : null
}
