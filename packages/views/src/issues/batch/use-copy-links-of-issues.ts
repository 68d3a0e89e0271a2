import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { toast } from 'sonner'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/** Copies the web addresses of several issues, one on each line. */
export function useCopyLinksOfIssues(issues: readonly Issue[]): () => Promise<void> {
  const { t } = useT('issues')
  const { getShareableUrl } = useNavigationActions()
  const paths = useWorkspacePaths()
  return async () => {
    const links = issues.map((issue) => getShareableUrl(paths.issueDetail(issueRouteRef(issue))))
    if (await copyText(links.join('\n'))) toast.success(t(($) => $.batch.links_copied, { count: issues.length }))
  }
}
