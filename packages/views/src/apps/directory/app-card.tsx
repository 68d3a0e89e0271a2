import { useT } from '@quorvel/core/lib/use-t.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { LoadFailed } from '../../layout/collection-list/collection-page-state.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { ComposioToolkitLogo } from '../composio-toolkit-logo.tsx'

interface AppCardProps {
  slug: string
  name: string
  /** True while the catalog is loading and only the app's slug is known. */
  namePending?: boolean
  logo?: string | undefined
  href: string
  /** A line of text below the name. */
  meta?: ReactNode
  /** Replaces the arrow at the end of the card. */
  action?: ReactNode
}

const cardClass = 'flex h-17 items-center gap-3 rounded-card border border-surface-border bg-surface pr-3 pl-3.5'

/** One app of the directory. Cards have a fixed height so that the grid doesn't shift while data loads. */
export const AppCard = ({ slug, name, namePending = false, logo, href, meta, action }: AppCardProps) => (
  <li className={`${cardClass} group/card relative hover:bg-surface-hover`}>
    <ComposioToolkitLogo slug={slug} name={name} fallbackLogo={logo} className="size-9" />
    <div className="min-w-0 flex-1">
      <AppLink
        href={href}
        newTabTitle={name}
        aria-label={name}
        className="block truncate rounded-xs font-medium outline-none after:absolute after:inset-0 after:rounded-card focus-visible:after:outline-2 focus-visible:after:outline-ring"
      >
        {namePending ? <Skeleton className="my-1 h-3 w-24" /> : name}
      </AppLink>
      {meta && <div className="flex min-w-0 text-caption text-muted-foreground">{meta}</div>}
    </div>
    {action ? (
      <div className="relative flex flex-none">{action}</div>
    ) : (
      <ChevronRight
        size={16}
        aria-hidden
        className="flex-none text-muted-foreground opacity-0 group-focus-within/card:opacity-100 group-hover/card:opacity-100"
      />
    )}
  </li>
)

export const AppCardSkeleton = () => (
  <li aria-hidden className={cardClass}>
    <Skeleton className="size-9 flex-none rounded-sm" />
    <div className="flex flex-1 flex-col gap-2">
      <Skeleton className="h-3 w-2/5" />
      <Skeleton className="h-2.5 w-1/4" />
    </div>
  </li>
)

export function CatalogFailed({ onRetry }: { onRetry: () => void }) {
  const { t } = useT('settings')
  return (
    <LoadFailed
      size="compact"
      title={t(($) => $.connected_apps.hub.catalog_failed)}
      retryLabel={t(($) => $.connected_apps.hub.retry)}
      onRetry={onRetry}
    />
  )
}
