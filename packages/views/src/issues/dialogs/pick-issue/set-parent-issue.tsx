/*
 * Lets the user pick a parent for the issue in the modal data. The write goes to that issue and
 * sets its `parent_issue_id` to the picked one, the reverse of adding a sub-issue. The picker
 * closes at the pick, before the write has finished.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IssuePickerModal } from './issue-picker-modal.tsx'
import type { ModalProps } from '../../../modals/modal-props.ts'
import { modalText } from '../../../modals/modal-text.ts'
import { useIssueFamily } from './use-issue-family.ts'
import { usePickedIssueWrite } from './use-picked-issue-write.ts'

/** Makes an issue a sub-issue of another one. */
export default function SetParentIssueModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const id = modalText(data, 'issueId')
  // A sub-issue can't be offered as the parent, because the two would then be each other's parent.
  // The present parent isn't excluded.
  const { childIds } = useIssueFamily(id)
  const write = usePickedIssueWrite()
  return (
    <IssuePickerModal
      open={open}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
      title={t(($) => $.set_parent.title)}
      description={t(($) => $.set_parent.description)}
      excludeIds={[id, ...childIds]}
      onSelect={(parent) =>
        void write(
          { id, parent_issue_id: parent.id },
          {
            success: t(($) => $.set_parent.toast_success, { identifier: parent.identifier }),
            failure: t(($) => $.set_parent.toast_failed, { identifier: parent.identifier }),
          },
        )
      }
    />
  )
}
