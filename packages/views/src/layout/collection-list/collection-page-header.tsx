import { cn } from '@quorvel/core/lib/cn.ts'
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { ChevronDown, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

export interface CollectionPageHeaderProps {
  icon?: LucideIcon
  /** The name of the current scope, such as "All agents". */
  title: string
  /** The scope menu's content, normally `CollectionScopeItems`. */
  menu?: ReactNode
  /** Replaces the arrow of the scope menu. */
  menuIcon?: ReactNode
  /** A field in place of the title, while somebody renames what the page shows. */
  titleField?: ReactNode
  /** Controls that narrow the list: filter, search, reset. */
  tools?: ReactNode
  /** The display menu and the "create" button. */
  actions?: ReactNode
  className?: string
}

/** The toolbar above a list. Counts belong in the scope menu and the sidebar, not here. */
export function CollectionPageHeader({
  icon: Icon,
  title,
  menu,
  menuIcon = <ChevronDown size={14} className="text-muted-foreground" />,
  titleField,
  tools,
  actions,
  className,
}: CollectionPageHeaderProps) {
  const name = (
    <>
      {Icon && <Icon size={16} className="text-muted-foreground" />}
      <span className="truncate">{title}</span>
    </>
  )
  return (
    <PageHeader className={cn('group/collection-header @container/collection-header', className)}>
      <div className="flex min-w-0 flex-1 items-center gap-2">
        <h1
          className={cn(
            'flex min-w-0 items-center gap-2 text-title-sm',
            menu && 'min-w-20',
            // A narrow header has space for either the title or the open search field.
            '@max-md/collection-header:group-has-data-[collection-search=open]/collection-header:hidden',
          )}
        >
          {titleField ||
            (menu ? (
              <DropdownMenu>
                <DropdownMenuTrigger
                  render={
                    <Button
                      variant="ghost"
                      size="sm"
                      className="-ml-2 max-w-64 min-w-0 flex-initial px-[7px] text-title-sm font-semibold text-foreground"
                    />
                  }
                >
                  {name}
                  {menuIcon}
                </DropdownMenuTrigger>
                <DropdownMenuContent className="min-w-52">{menu}</DropdownMenuContent>
              </DropdownMenu>
            ) : (
              name
            ))}
        </h1>
        {tools && (
          <div className="@container/collection-tools min-w-24 flex-1">
            <div className="flex items-center gap-1">{tools}</div>
          </div>
        )}
      </div>
      {actions && <div className="flex flex-none items-center gap-1">{actions}</div>}
    </PageHeader>
  )
}

export interface CollectionScopeItemsProps<Scope extends string> {
  value: Scope
  options: readonly { value: Scope; label: string; count?: number }[]
  onChange: (value: Scope) => void
}

export const CollectionScopeItems = <Scope extends string>({
  value,
  options,
  onChange,
}: CollectionScopeItemsProps<Scope>) => (
  <DropdownMenuRadioGroup value={value} onValueChange={onChange}>
    {options.map((option) => (
      <DropdownMenuRadioItem key={option.value} value={option.value}>
        {option.label}
        {option.count !== undefined && (
          <span className="ml-auto pl-3 text-caption text-faint-foreground tabular-nums">{option.count}</span>
        )}
      </DropdownMenuRadioItem>
    ))}
  </DropdownMenuRadioGroup>
)
