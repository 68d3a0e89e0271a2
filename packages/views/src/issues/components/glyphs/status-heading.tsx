import { StatusName } from './status-name.tsx'

/** Above a group or a column of issues. */
export const StatusHeading = ({ status, count }: { status: string; count: number }) => (
  <span className="flex min-w-0 items-center gap-2 text-label">
    <StatusName status={status} iconClassName="size-3" />
    <span className="font-normal text-muted-foreground tabular-nums">{count}</span>
  </span>
)
