/*
 * Lets the user pick an existing issue and makes it a sub-issue of the one in the modal data. The
 * write therefore goes to the picked issue, whose `parent_issue_id` is set to `id`. The picker
 * closes at the pick without waiting for the write, which gets its own texts for success and
 * failure.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IssuePickerModal } from './issue-picker-modal.tsx'
import type { ModalProps } from '../../../modals/modal-props.ts'
import { modalText } from '../../../modals/modal-text.ts'
import { useIssueFamily } from './use-issue-family.ts'
import { usePickedIssueWrite } from './use-picked-issue-write.ts'

/** Adds an existing issue as a sub-issue. */
export default function AddChildIssueModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const id = modalText(data, 'issueId')
  // Neither is offered: the parent would become a child of its own child, and the present
  // sub-issues are already where they should go.
  const { parentId, childIds } = useIssueFamily(id)
  const write = usePickedIssueWrite()
  return (
    <IssuePickerModal
      open={open}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
      title={t(($) => $.add_child.title)}
      description={t(($) => $.add_child.description)}
      addsSeveral
      excludeIds={[id, ...(parentId ? [parentId] : []), ...childIds]}
      onSelect={(child) =>
        void write(
          { id: child.id, parent_issue_id: id },
          {
            success: t(($) => $.add_child.toast_success, { identifier: child.identifier }),
            failure: t(($) => $.add_child.toast_failed, { identifier: child.identifier }),
          },
        )
      }
    />
  )
}
