/*
 * Turns a list of issues into shareable addresses and puts them on the clipboard as one text, with
 * a toast that gives the number of issues.
 */
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'

/** Copies the web addresses of several issues, one on each line. */
export function useCopyLinksOfIssues(issues: readonly Issue[]): () => Promise<void> {
  const { t } = useT('issues')
  const { getShareableUrl } = useNavigationActions()
  const paths = useWorkspacePaths()
  return () => {
    // Each issue becomes a route reference, then a path in the workspace, then the shareable form
    // of that path. The order of the issues is kept.
    const links = issues.map((issue) => getShareableUrl(paths.issueDetail(issueRouteRef(issue))))
    return toastCopied(
      copyText(links.join('\n')),
      t(($) => $.batch.links_copied, { count: issues.length }),
    )
  }
}
