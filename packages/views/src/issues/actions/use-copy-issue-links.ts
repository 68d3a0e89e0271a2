import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { copyText, copyTextAndHtml } from '@quorvel/ui/lib/clipboard.ts'
import { titleLinkPayload } from '@quorvel/ui/lib/title-link.ts'
import { useMemo } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'

export interface CopyIssueLinks {
  copyLink: () => void
  /** Copies a link with `label` as its text, in formats for rich and plain text. */
  copyTitleAsLink: (label: string) => void
  copyCommentLink: (commentId: string) => void
}

/** Returns functions that copy the web address of an issue. `routeRef` is the last part of its path, from `issueRouteRef`. */
export function useCopyIssueLinks(routeRef: string): CopyIssueLinks {
  const { t } = useT('issues')
  const { getShareableUrl } = useNavigationActions()
  const path = useWorkspacePaths().issueDetail(routeRef)
  return useMemo(() => {
    const url = getShareableUrl(path)
    const failed = t(($) => $.detail.link_copy_failed)
    return {
      copyLink: () =>
        void toastCopied(
          copyText(url),
          t(($) => $.detail.link_copied),
          failed,
        ),
      copyTitleAsLink(label) {
        const { text, html } = titleLinkPayload(label, url)
        void toastCopied(
          copyTextAndHtml(text, html),
          t(($) => $.detail.title_link_copied),
          failed,
        )
      },
      copyCommentLink: (commentId) =>
        void toastCopied(
          copyText(`${url}#comment-${commentId}`),
          t(($) => $.comment.link_copied),
          t(($) => $.comment.link_copy_failed),
        ),
    }
  }, [getShareableUrl, path, t])
}
