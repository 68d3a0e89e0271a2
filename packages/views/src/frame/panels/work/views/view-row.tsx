import { useT } from '@quorvel/core/lib/use-t.ts'
import type { SidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import { dragItem, noDrag } from '@quorvel/ui/drag/marks.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useRef, type ReactNode } from 'react'
import { CollectionRowMenu } from '../../../../layout/collection-list/collection-row-menu.tsx'
import { CollectionRowContext } from '../../../../layout/collection-list/row-context.ts'
import { useRowButtonMenu } from '../../tree/row-context-menu.tsx'
import { prefetchRowIssues, RowIssues, useTreeExpansion } from '../../tree/row-issues.tsx'
import { RowTrailing } from '../../tree/row-trailing.tsx'
import { SidebarIssueList } from '../../tree/sidebar-issue-list.tsx'
import { TreeRow } from '../../tree/tree-row.tsx'

/** The request for the view's issues. `params` is undefined until everything that it depends on has loaded. */
export interface ViewRowRequest {
  params: SidebarRequest | null | undefined
  isError: boolean
  retry: () => void
}

/** Returns the props that make a view's list item draggable. */
export const viewItemProps = (id: string) => ({
  ...dragItem(id, { kind: 'starred-view' }),
  className: 'rounded-nav-item data-dragged:z-10 data-dragged:bg-popover data-dragged:shadow-menu',
})

interface ViewRowProps {
  /** The id of the starred item, not of the view. */
  id: string
  wsId: string
  source: string
  href: string
  label: string
  icon: ReactNode
  active: boolean
  request: ViewRowRequest
  count: number
  /** The open issue, if it is highlighted in this view's list. */
  activeIssueId: string | null
  onNavigateInPlace: () => void
  menu: ReactNode
}

/** A row that links to a view's page and can be expanded to show the view's first issues. */
export function ViewRow({
  id,
  wsId,
  source,
  href,
  label,
  icon,
  active,
  request: { params, isError, retry },
  count,
  activeIssueId,
  onNavigateInPlace,
  menu: items,
}: ViewRowProps) {
  const { t } = useT('layout')
  const cache = useQueryClient()
  const expansion = useTreeExpansion(source)
  const link = useRef<HTMLAnchorElement>(null)
  const menu = useRowButtonMenu()
  return (
    <li {...viewItemProps(id)}>
      <TreeRow
        ref={link}
        {...menu.rowProps}
        href={href}
        label={label}
        icon={icon}
        active={active}
        {...expansion}
        toggleLabel={t(($) => $.panels.work.project_issues, { name: label })}
        onPrefetch={() => prefetchRowIssues(cache, wsId, source, params ?? null)}
        onNavigateInPlace={onNavigateInPlace}
        trailing={
          <RowTrailing count={count}>
            <CollectionRowContext value={menu.context}>
              <CollectionRowMenu
                label={t(($) => $.panels.work.view_actions, { name: label })}
                contentClassName="w-auto"
              >
                {items}
              </CollectionRowMenu>
            </CollectionRowContext>
          </RowTrailing>
        }
      />
      <div {...noDrag}>
        <RowIssues {...expansion} control={link}>
          {(onCollapse) => (
            <SidebarIssueList
              id={expansion.listId}
              wsId={wsId}
              source={source}
              params={params}
              paramsError={isError}
              onRetry={retry}
              activeIssueId={activeIssueId}
              onCollapse={onCollapse}
            />
          )}
        </RowIssues>
      </div>
    </li>
  )
}
