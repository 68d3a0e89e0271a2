import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { duplicateIssueOf, type NamedIssue } from '@quorvel/core/issues/create/duplicate-issue.ts'
import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { toast } from 'sonner'
import { useModalStore } from '../../modals/modal-store.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { StatusIcon } from '../glyphs/status-icon.tsx'

const SHOWN_MS = 5000
const nameOf = ({ identifier, title }: NamedIssue) => `${identifier} – ${title}`

/** Returns functions that show the result of creating an issue in a toast. */
export function useCreateReports() {
  const { t } = useT('modals')
  const showFailure = useFailureToast()
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  const { colorOf, iconOf } = useIssueStatuses(useWorkspaceId())
  const leadTo = (label: string, { identifier, id }: NamedIssue) => ({
    duration: SHOWN_MS,
    action: {
      label,
      onClick() {
        const { modal, close } = useModalStore.getState()
        // The dialog can already be open for the next issue. Closing it keeps the text as a draft.
        if (modal === 'create-issue' || modal === 'quick-create-issue') close()
        push(paths.issueDetail(identifier || id))
      },
    },
  })

  return {
    reportCreated: (issue: Issue) =>
      toast.success(
        t(($) => $.create_issue.toast_created),
        {
          ...leadTo(
            t(($) => $.create_issue.view_issue),
            issue,
          ),
          description: (
            <span className="flex min-w-0 items-center gap-1.5">
              <StatusIcon
                status={issue.status}
                category={issueStatusCategory(issue)}
                color={colorOf(issue.status)}
                icon={iconOf(issue.status)}
                className="size-3.5 flex-none"
              />
              <span className="line-clamp-2 wrap-anywhere">{nameOf(issue)}</span>
            </span>
          ),
        },
      ),
    reportRefused: (error: unknown) => {
      const existing = duplicateIssueOf(error)
      if (!existing) {
        showFailure(
          error,
          t(($) => $.create_issue.toast_failed),
        )
        return
      }
      toast.warning(
        t(($) => $.create_issue.toast_duplicate_title),
        {
          ...leadTo(
            t(($) => $.create_issue.toast_duplicate_view),
            existing,
          ),
          description: nameOf(existing),
        },
      )
    },
    reportLostSubIssues: (failed: number, total: number) =>
      toast.error(
        failed === total
          ? t(($) => $.create_issue.toast_link_subissues_all_failed)
          : t(($) => $.create_issue.toast_link_subissues_partial, { failed, total }),
      ),
    reportLostLabels: () => toast.error(t(($) => $.create_issue.toast_link_labels_failed)),
  }
}
