import { useQuery } from '@tanstack/react-query'
import { api } from '@quorvel/core/api/client.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'

// placeholder: the issues of the workspace as list, board and table
export default function IssuesScreen() {
  const workspaceId = useWorkspaceId()
  const { data } = useQuery({
    queryKey: issueKeys.listSorted(workspaceId),
    queryFn: () => api.listIssues({ workspace_id: workspaceId, limit: 200 }),
    enabled: workspaceId !== '',
  })
  return (
    <ul className="h-full overflow-y-auto py-2 text-body" data-tab-scroll-root="">
      {data?.issues.map(({ id, identifier, title, status }) => (
        <li key={id} className="flex h-9 items-center gap-3 px-4 hover:bg-accent">
          <span className="w-16 flex-none text-muted-foreground tabular-nums">{identifier}</span>
          <span className="min-w-0 flex-1 truncate">{title}</span>
          <span className="text-muted-foreground">{status}</span>
        </li>
      ))}
    </ul>
  )
}
