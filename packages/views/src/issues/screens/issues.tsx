import { useQuery } from '@tanstack/react-query'
import { issueListOptions } from '@quorvel/core/issues/queries/issue-lists.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'

// placeholder: the issues of the workspace as list, board and table
export default function IssuesScreen() {
  const { data: issues } = useQuery(issueListOptions(useWorkspaceId()))
  return (
    <ul className="h-full overflow-y-auto py-2 text-body" data-tab-scroll-root="">
      {issues?.map(({ id, identifier, title, status }) => (
        <li key={id} className="flex h-9 items-center gap-3 px-4 hover:bg-accent">
          <span className="w-16 flex-none text-muted-foreground tabular-nums">{identifier}</span>
          <span className="min-w-0 flex-1 truncate">{title}</span>
          <span className="text-muted-foreground">{status}</span>
        </li>
      ))}
    </ul>
  )
}
