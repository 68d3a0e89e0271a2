import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput } from '@quorvel/ui/components/input-group.tsx'
import { Ellipsis, Search, type LucideIcon } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'

/** Wide enough for a catalog's columns. Below it each row folds into two lines. */
const wideGrid = '@3xl/catalog:grid @3xl/catalog:grid-cols-(--catalog-columns) @3xl/catalog:gap-x-4'

interface CatalogTableProps {
  /** Widths of the columns, as in `grid-template-columns`. The column of the row menus is added. */
  columns: string
  children: ReactNode
}

/** A catalog of the workspace as a table, or as a list where there is no room for columns. Its own width decides, not the window's. */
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
  <div className={cn('hidden h-9 items-center border-b px-3 text-caption text-muted-foreground', wideGrid)}>
    {titles.map((title) => (
      <span key={title} className="truncate">
        {title}
      </span>
    ))}
    <span />
  </div>
)

export const CatalogRows = ({ children }: { children: ReactNode }) => (
  <ul className="[&>*+*]:border-t [&>*+*]:border-border">{children}</ul>
)

interface CatalogRowProps {
  name: ReactNode
  /** One element for each further column. */
  meta: ReactNode
  menu?: ReactNode
}

export const CatalogRow = ({ name, meta, menu }: CatalogRowProps) => (
  <li
    className={cn(
      'grid min-h-11 grid-cols-[minmax(0,1fr)_1.75rem] items-center gap-x-3 gap-y-0.5 px-3 py-2 text-label font-normal hover:bg-surface-hover',
      wideGrid,
    )}
  >
    <div className="flex min-w-0 items-center gap-2 font-medium">{name}</div>
    <div className="col-start-1 row-start-2 flex min-w-0 flex-wrap items-center gap-x-3 gap-y-1 text-caption text-muted-foreground @3xl/catalog:contents @3xl/catalog:text-label @3xl/catalog:font-normal">
      {meta}
    </div>
    <div className="col-start-2 row-span-2 row-start-1 justify-self-end @3xl/catalog:col-start-auto @3xl/catalog:row-span-1 @3xl/catalog:row-start-auto">
      {menu}
    </div>
  </li>
)

/** The value of an empty cell. In the list it is left out. */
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

interface CatalogSearchProps {
  value: string
  onChange: (value: string) => void
  placeholder: string
  /** Beside the field. */
  children?: ReactNode
}

/** The line above a catalog. */
export const CatalogToolbar = ({ value, onChange, placeholder, children }: CatalogSearchProps) => (
  <div className="mt-4 flex flex-wrap items-center gap-x-3 gap-y-2">
    <InputGroup className="w-64 max-w-full">
      <InputGroupAddon>
        <Search size={14} />
      </InputGroupAddon>
      <InputGroupInput
        type="search"
        value={value}
        aria-label={placeholder}
        placeholder={placeholder}
        onChange={({ target }) => onChange(target.value)}
      />
    </InputGroup>
    {children}
  </div>
)

interface CatalogBodyProps {
  query: { isPending: boolean; isError: boolean; data?: unknown; refetch: () => unknown }
  /** Whether any row is left to show. */
  isEmpty: boolean
  icon: LucideIcon
  texts: { loading: string; failed: string; empty: string; emptyHint?: string | undefined }
  children: ReactNode
}

/** The rows of a catalog, or what stands in their place. */
export function CatalogBody({ query, isEmpty, icon: Icon, texts, children }: CatalogBodyProps) {
  const { t } = useT('settings')
  const state = 'flex flex-col items-center gap-2 px-4 py-10 text-center text-label font-normal text-muted-foreground'
  if (query.isError && query.data === undefined)
    return (
      <div role="alert" className={state}>
        {texts.failed}
        <Button variant="outline" size="sm" onClick={() => void query.refetch()}>
          {t(($) => $.layout.retry)}
        </Button>
      </div>
    )
  if (query.isPending)
    return (
      <div role="status" className={state}>
        {texts.loading}
      </div>
    )
  if (!isEmpty) return <CatalogRows>{children}</CatalogRows>
  return (
    <div className={state}>
      <Icon size={20} aria-hidden className="text-faint-foreground" />
      {texts.empty}
      {texts.emptyHint && <p className="max-w-80 text-caption">{texts.emptyHint}</p>}
    </div>
  )
}
