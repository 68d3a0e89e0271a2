import { api } from '@quorvel/core/api/client.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import type { ModalProps } from '../../modals/modal-props.ts'
import { modalText } from '../../modals/modal-text.ts'
import { RenameDialog } from '../../modals/rename-dialog.tsx'

export default function RenameIssueModal({ data, ...modal }: ModalProps) {
  const { t } = useT('modals')
  const { t: ofIssues } = useT('issues')
  const failureText = useFailureText()
  const { mutateAsync: update } = useUpdateIssue()
  const [id, identifier] = [modalText(data, 'issueId'), modalText(data, 'identifier')]
  /** The title that the new one replaces. The server refuses the change if the issue has another title by then. */
  const [base, setBase] = useState(modalText(data, 'title'))
  const title = t(($) => $.rename_issue.title)
  return (
    <RenameDialog
      {...modal}
      seed={base}
      title={title}
      label={identifier ? t(($) => $.rename_issue.input_aria_label, { identifier }) : title}
      placeholder={t(($) => $.rename_issue.placeholder)}
      submit={t(($) => $.rename_issue.submit)}
      saving={t(($) => $.rename_issue.saving)}
      required={t(($) => $.rename_issue.title_required)}
      disabled={id === ''}
      onRename={async (name) => {
        try {
          await update({ id, title: name, title_base: base })
          toast.success(t(($) => $.rename_issue.toast_renamed))
          return true
        } catch (error) {
          const isConflict = errorCode(error) === 'revision_conflict'
          const failure = t(($) => $.rename_issue.toast_failed)
          // The server refuses a new title if the request doesn't name the current one. So after a conflict, the current title is
          // loaded for the next try.
          if (isConflict)
            await api.getIssue(id).then(
              ({ title: current }) => setBase(current),
              () => {},
            )
          toast.error(isConflict ? ofIssues(($) => $.revision.conflict) : failureText(error, failure))
          return false
        }
      }}
    />
  )
}
