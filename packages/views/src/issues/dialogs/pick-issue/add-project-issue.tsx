/*
 * Lets the user pick an existing issue and moves it into the project from the modal data by
 * writing its `project_id`. Issues that are already in this project aren't offered, while those of
 * other projects are. The picker closes at the pick, before the write has finished.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IssuePickerModal } from './issue-picker-modal.tsx'
import type { ModalProps } from '../../../modals/modal-props.ts'
import { modalText } from '../../../modals/modal-text.ts'
import { usePickedIssueWrite } from './use-picked-issue-write.ts'

/**
 * The picker requires a list of excluded ids, but here `isSelectable` does the filtering by
 * project. One constant serves every render.
 */
const noIds: readonly string[] = []

/** Adds an existing issue to a project. */
export default function AddProjectIssueModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const projectId = modalText(data, 'projectId')
  const write = usePickedIssueWrite()
  return (
    <IssuePickerModal
      open={open}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
      title={t(($) => $.add_project_issue.title)}
      description={t(($) => $.add_project_issue.description)}
      addsSeveral
      excludeIds={noIds}
      isSelectable={(issue) => issue.project_id !== projectId}
      onSelect={({ id, identifier }) =>
        void write(
          { id, project_id: projectId },
          {
            success: t(($) => $.add_project_issue.toast_success, { identifier }),
            failure: t(($) => $.add_project_issue.toast_failed, { identifier }),
          },
        )
      }
    />
  )
}
