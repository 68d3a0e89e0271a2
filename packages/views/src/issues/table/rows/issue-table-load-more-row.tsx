import type { DataTableRowAttributes } from '../../../layout/data-table/data-table-body.tsx'
import { ListLoadMoreFooter } from '../../surface/paging/list-load-more-footer.tsx'
import type { LoadMoreRowItem } from './load-rows.ts'

interface IssueTableLoadMoreRowProps extends DataTableRowAttributes {
  item: LoadMoreRowItem
  columnCount: number
}

const ignore = () => {}

/** Shown after the last loaded row of a branch. */
export function IssueTableLoadMoreRow({ item, columnCount, ...attributes }: IssueTableLoadMoreRowProps) {
  const { state, depth, total, onLoad = ignore } = item
  return (
    <tr {...attributes} data-slot="issue-table-more" className="flex bg-background">
      <td colSpan={columnCount} className="min-h-9 flex-1 content-center">
        {/* Aligned with the titles. */}
        <div className="sticky left-12 flex min-w-40 w-max" style={{ paddingLeft: depth * 18 }}>
          <ListLoadMoreFooter
            hasMore={state === 'loading' || state === 'has_more'}
            isLoading={state === 'loading'}
            total={total}
            onLoadMore={onLoad}
            isError={state === 'error'}
            onRetry={onLoad}
          />
        </div>
      </td>
    </tr>
  )
}
