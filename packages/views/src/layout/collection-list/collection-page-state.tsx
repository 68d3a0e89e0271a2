import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Empty,
  EmptyActions,
  EmptyDescription,
  EmptyMedia,
  EmptyTitle,
  type EmptyMediaProps,
  type EmptyProps,
} from '@quorvel/ui/components/empty.tsx'
import { Search, TriangleAlert, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

export interface CollectionPageStateProps extends Pick<EmptyProps, 'size' | 'role' | 'className'> {
  icon: LucideIcon
  title: ReactNode
  description?: ReactNode
  actions?: ReactNode
  /** Content after the actions. */
  children?: ReactNode
  tone?: EmptyMediaProps['tone']
}

/**
 * The empty state of a page or list. For a new collection, explain its purpose and offer to create an item. For
 * filtered rows, a missing object or a failure, offer a way out.
 */
export const CollectionPageState = ({
  icon: Icon,
  title,
  description,
  actions,
  children,
  tone,
  ...props
}: CollectionPageStateProps) => (
  <Empty {...props}>
    <EmptyMedia tone={tone}>
      <Icon />
    </EmptyMedia>
    <EmptyTitle>{title}</EmptyTitle>
    {description && <EmptyDescription>{description}</EmptyDescription>}
    {actions && <EmptyActions>{actions}</EmptyActions>}
    {children}
  </Empty>
)

export interface LoadFailedProps extends Omit<CollectionPageStateProps, 'icon' | 'role' | 'children'> {
  icon?: LucideIcon
  retryLabel: string
  isRetrying?: boolean
  onRetry: () => void
}

/** Replaces a page or list that could not be loaded. `actions` are shown after the retry button. */
export const LoadFailed = ({
  icon = TriangleAlert,
  retryLabel,
  isRetrying = false,
  onRetry,
  actions,
  ...props
}: LoadFailedProps) => (
  <CollectionPageState
    role="alert"
    icon={icon}
    tone="destructive"
    actions={
      <>
        <Button variant="outline" size="sm" loading={isRetrying} onClick={onRetry}>
          {retryLabel}
        </Button>
        {actions}
      </>
    }
    {...props}
  />
)

export interface CollectionNoMatchesProps extends Pick<
  CollectionPageStateProps,
  'title' | 'description' | 'children' | 'className'
> {
  onReset?: () => void
  hasFilters?: boolean
  hasSearch?: boolean
}

/** The empty state when filters or a search match no row. */
export function CollectionNoMatches({
  onReset,
  hasFilters = false,
  hasSearch = false,
  ...props
}: CollectionNoMatchesProps) {
  const { t } = useT('layout')
  return (
    <CollectionPageState
      icon={Search}
      size="compact"
      actions={
        onReset &&
        (hasFilters || hasSearch) && (
          <Button variant="outline" size="sm" onClick={onReset}>
            {hasFilters && hasSearch
              ? t(($) => $.collection.clear_filters_and_search)
              : hasSearch
                ? t(($) => $.collection.clear_search)
                : t(($) => $.collection.clear_filters)}
          </Button>
        )
      }
      {...props}
    />
  )
}
