import { StatusName } from './status-name.tsx'

/** The heading of a group or column of issues with the same status. */
export const StatusHeading = ({ status, count }: { status: string; count: number }) => (
  <span className="flex min-w-0 items-center gap-2 text-label font-semibold">
    <StatusName status={status} />
    <span className="text-caption font-normal text-faint-foreground tabular-nums">{count}</span>
  </span>
)
