import { useIssueRouteRef } from '@quorvel/core/issues/refs/cached-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { useLive } from '../../editor/host/use-live.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/** Copies the web address that opens the issue at one of its comments. */
export function useCopyCommentLink(issueId: string): (commentId: string) => void {
  const { t } = useT('issues')
  const { getShareableUrl } = useNavigationActions()
  const issuePath = useWorkspacePaths().issueDetail(useIssueRouteRef(useWorkspaceId(), issueId))
  const latest = useLive({ t, getShareableUrl, issuePath })
  return useCallback(
    (commentId: string) => {
      const { t: texts, getShareableUrl: addressOf, issuePath: path } = latest.current
      void copyText(`${addressOf(path)}#comment-${commentId}`).then((isCopied) =>
        isCopied
          ? toast.success(texts(($) => $.detail.link_copied))
          : toast.error(texts(($) => $.detail.link_copy_failed)),
      )
    },
    [latest],
  )
}
