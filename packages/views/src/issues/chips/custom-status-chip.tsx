import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { isBuiltInIssueStatus } from '@quorvel/core/issues/status-category.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { StatusIcon } from '../glyphs/status-icon.tsx'
import { usePageFacts } from '../surface/facts/use-issue-facts.ts'

/** Whether a status was added by the workspace. Only these are shown by name, because the icons of built-in statuses are well known. */
export const isCustomStatus = ({ entryOf }: IssueStatusCatalog, status: string): boolean =>
  !isBuiltInIssueStatus(status) && entryOf(status) !== undefined

interface CustomStatusChipProps {
  status: string
  className?: string
}

/** Shows the name of a custom status. Renders nothing for built-in ones. */
export function CustomStatusChip({ status, className }: CustomStatusChipProps) {
  const { statuses } = usePageFacts()
  if (!isCustomStatus(statuses, status)) return null
  return (
    <span
      className={cn(
        'inline-flex h-5 max-w-40 min-w-0 items-center gap-1 rounded-full bg-muted px-1.5 text-caption text-muted-foreground',
        className,
      )}
    >
      <StatusIcon
        status={status}
        category={statuses.categoryOf(status)}
        color={statuses.colorOf(status)}
        icon={statuses.iconOf(status)}
        className="size-3.5"
      />
      <span className="truncate">{statuses.labelOf(status)}</span>
    </span>
  )
}
