/*
 * Lets the user pick the original of the issue in the modal data, then cancels that issue and
 * links it to the original in a single write. Similar and recent issues are suggested until the
 * user types. The issue itself, its known duplicates and issues that are duplicates themselves
 * aren't offered.
 */
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { issueDuplicatesOptions } from '@quorvel/core/issues/relations/issue-duplicates.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { IssuePickerModal } from './issue-picker-modal.tsx'
import type { ModalProps } from '../../../modals/modal-props.ts'
import { modalText } from '../../../modals/modal-text.ts'
import { useDuplicateSuggestions } from './use-duplicate-suggestions.ts'
import { useIssueFamily } from './use-issue-family.ts'
import { usePickedIssueWrite } from './use-picked-issue-write.ts'

/** Marks an issue as a duplicate of another one, and cancels it. */
export default function MarkDuplicateIssueModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const id = modalText(data, 'issueId')
  const { issue } = useIssueFamily(id)
  // Until the relations have loaded, the list of duplicates counts as empty and excludes nothing.
  const { data: relations } = useQuery(issueDuplicatesOptions(useWorkspaceId(), id))
  const suggestions = useDuplicateSuggestions(issue, id)
  const write = usePickedIssueWrite()
  // Turns two known refusals into specific messages: the picked issue is itself a duplicate, or
  // this issue has duplicates of its own. Any other error gives undefined, so it has no special
  // explanation.
  const explain = (error: unknown, identifier: string) => {
    const code = errorCode(error)
    if (code === 'duplicate_target_is_duplicate')
      return t(($) => $.mark_duplicate.error_target_is_duplicate, { identifier })
    return code === 'issue_has_duplicates' ? t(($) => $.mark_duplicate.error_has_duplicates) : undefined
  }
  return (
    <IssuePickerModal
      open={open}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
      title={t(($) => $.mark_duplicate.title)}
      description={t(($) => $.mark_duplicate.description)}
      excludeIds={[id, ...(relations?.duplicates ?? []).map((duplicate) => duplicate.id)]}
      isSelectable={(candidate) => !isDuplicateIssue(candidate)}
      suggestions={suggestions}
      onSelect={({ id: originalId, identifier }) =>
        void write(
          { id, status: 'cancelled', duplicate_of_issue_id: originalId },
          {
            success: t(($) => $.mark_duplicate.toast_success, { identifier }),
            failure: t(($) => $.mark_duplicate.toast_failed, { identifier }),
            // Binds the identifier of the picked issue, because the message names that one and not
            // the issue being cancelled.
            explain: (error) => explain(error, identifier),
          },
        )
      }
    />
  )
}
