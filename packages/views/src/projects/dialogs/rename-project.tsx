/*
 * Renames a project through the shared rename dialog. The id and the current title arrive in the
 * untyped modal data, and `onRename` returns whether the new name was saved, with a toast for
 * either outcome.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useUpdateProject } from '@quorvel/core/projects/project-mutations.ts'
import { onlineManager } from '@tanstack/react-query'
import { toast } from 'sonner'
import type { ModalProps } from '../../modals/modal-props.ts'
import { modalText } from '../../modals/modal-text.ts'
import { RenameDialog } from '../../modals/rename-dialog.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'

export default function RenameProjectModal({ data, ...modal }: ModalProps) {
  const { t } = useT('modals')
  const report = useReportedChange()
  const { mutateAsync: update } = useUpdateProject()
  // Without an id there is nothing to update, so an empty one disables the dialog below.
  const id = modalText(data, 'projectId')
  const [title, submit] = [t(($) => $.rename_project.title), t(($) => $.rename_project.submit)]
  return (
    <RenameDialog
      {...modal}
      seed={modalText(data, 'title')}
      title={title}
      label={title}
      placeholder={t(($) => $.rename_project.placeholder)}
      submit={submit}
      saving={submit}
      required={t(($) => $.rename_project.title_required)}
      disabled={id === ''}
      onRename={async (name) => {
        // Fail immediately, because the mutation would pause until the connection is back and the dialog would wait for
        // it.
        if (!onlineManager.isOnline()) {
          toast.error(t(($) => $.rename_project.offline_error))
          return false
        }
        // The update is passed as a function so that `report` starts it and can handle its failure
        // with the given text. Only its result decides between success and failure here, so the
        // success toast can't appear before the server call has finished.
        const isDone = await report(
          () => update({ id, title: name }),
          t(($) => $.rename_project.toast_failed),
        )
        if (isDone) {
          toast.success(t(($) => $.rename_project.toast_renamed))
          return true
        } else {
          return false
        }
      }}
    />
  )
}
