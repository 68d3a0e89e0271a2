/*
 * Builds the callback that puts a file's shareable address on the clipboard and reports success or
 * failure in a toast.
 */
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useMemo } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'

/** Copies a link to a file. The link contains the file's name, so it always opens the newest version. */
export function useCopyDeliverableLink(issueRef: string | undefined): ((filename: string) => void) | undefined {
  const { t } = useT('issues')
  const latest = useLatest({ t, paths: useWorkspacePaths(), navigation: useNavigationActions() })
  return useMemo(() => {
    // Returning undefined instead of a callback that does nothing lets a caller leave the action
    // out. An empty reference counts as missing too.
    if (!issueRef) return undefined
    return (filename) => {
      // Read at call time, because the memo only follows issueRef and would otherwise keep old
      // translations and paths.
      const { t: translate, paths, navigation } = latest.current
      void toastCopied(
        copyText(navigation.getShareableUrl(paths.issueDeliverable(issueRef, filename))),
        translate(($) => $.detail.link_copied),
        translate(($) => $.detail.link_copy_failed),
      )
    }
  }, [issueRef, latest])
}
