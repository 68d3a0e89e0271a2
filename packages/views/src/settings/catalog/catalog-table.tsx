import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { Ellipsis, type LucideIcon } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { LoadFailed, CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'

/** Grid classes for containers that are wide enough for columns. In narrower ones, each row wraps onto two lines. */
const wideGrid = '@3xl/catalog:grid @3xl/catalog:grid-cols-(--catalog-columns) @3xl/catalog:gap-x-4'

interface CatalogTableProps {
  /** The column widths in the format of `grid-template-columns`, without the column for the row menus. */
  columns: string
  children: ReactNode
}

/**
 * A table of workspace settings, such as labels or statuses. Turns into a list if its container, not the window, is too narrow for columns.
 */
export const CatalogTable = ({ columns, children }: CatalogTableProps) => (
  <div
    data-wide=""
    className="@container/catalog mt-3 rounded-card border border-surface-border bg-surface"
    style={{ '--catalog-columns': `${columns} 1.75rem` } as CSSProperties}
  >
    {children}
  </div>
)

export const CatalogHeader = ({ titles }: { titles: readonly string[] }) => (
  <div className={cn('hidden h-9 items-center border-b pr-3 pl-4 text-caption text-muted-foreground', wideGrid)}>
    {titles.map((title) => (
      <span key={title} className="truncate">
        {title}
      </span>
    ))}
    <span />
  </div>
)

interface CatalogRowProps {
  icon: ReactNode
  name: ReactNode
  /** One element per column after the name. */
  meta: ReactNode
  menu?: ReactNode
}

export const CatalogRow = ({ icon, name, meta, menu }: CatalogRowProps) => (
  <div
    role="listitem"
    className={cn(
      'grid min-h-11 grid-cols-[minmax(0,1fr)_1.75rem] items-center gap-x-3 gap-y-0.5 py-2 pr-3 pl-4 hover:bg-surface-hover',
      wideGrid,
    )}
  >
    <div className="flex min-w-0 items-center gap-2 font-medium">
      <span className="grid w-3.5 flex-none place-items-center text-muted-foreground">{icon}</span>
      {name}
    </div>
    <div className="col-start-1 row-start-2 flex min-w-0 flex-wrap items-center gap-x-3 gap-y-1 pl-5.5 text-caption text-muted-foreground @3xl/catalog:contents @3xl/catalog:text-label @3xl/catalog:font-normal">
      {meta}
    </div>
    <div className="col-start-2 row-span-2 row-start-1 justify-self-end @3xl/catalog:col-start-auto @3xl/catalog:row-span-1 @3xl/catalog:row-start-auto">
      {menu}
    </div>
  </div>
)

/** Placeholder for an empty table cell. Hidden in the list layout. */
export const CatalogNoValue = () => (
  <span aria-hidden className="hidden text-faint-foreground @3xl/catalog:inline">
    —
  </span>
)

export const CatalogRowMenu = ({ label, children }: { label: string; children: ReactNode }) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<Button variant="ghost" size="icon-xs" aria-label={label} />}>
      <Ellipsis />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">{children}</DropdownMenuContent>
  </DropdownMenu>
)

interface CatalogToolbarProps {
  value: string
  onChange: (value: string) => void
  placeholder: string
  /** Further controls, shown next to the search field. */
  children?: ReactNode
}

/** The toolbar above the table, with a search field. */
export const CatalogToolbar = ({ value, onChange, placeholder, children }: CatalogToolbarProps) => (
  <div className="mt-4 flex flex-wrap items-center gap-x-3 gap-y-2">
    <SearchField
      type="search"
      label={placeholder}
      value={value}
      onValueChange={onChange}
      className="h-(--button-height-sm) w-64 max-w-full"
    />
    {children}
  </div>
)

interface CatalogBodyProps {
  query: { isPending: boolean; isError: boolean; data?: unknown; refetch: () => unknown }
  /** Whether there are no rows to show. */
  isEmpty: boolean
  icon: LucideIcon
  texts: { loading: string; failed: string; empty: string; emptyHint?: string | undefined }
  children: ReactNode
}

/** Renders the rows or, if there are none, an empty state. */
export function CatalogBody({ query, isEmpty, icon, texts, children }: CatalogBodyProps) {
  const { t } = useT('settings')
  if (query.isError && query.data === undefined)
    return (
      <LoadFailed
        size="compact"
        title={texts.failed}
        retryLabel={t(($) => $.layout.retry)}
        onRetry={() => void query.refetch()}
      />
    )
  if (query.isPending)
    return (
      <div role="status" className="px-4 py-10 text-center text-muted-foreground">
        {texts.loading}
      </div>
    )
  if (!isEmpty)
    return (
      <div role="list" className="divided">
        {children}
      </div>
    )
  return <CollectionPageState size="compact" icon={icon} title={texts.empty} description={texts.emptyHint} />
}
