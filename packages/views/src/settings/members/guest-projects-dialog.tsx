import { mergeSet } from '@quorvel/core/drafts/merge-edit.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useId } from 'react'
import { DialogForm } from '../../modals/dialog-form.tsx'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { GuestProjectsField } from './guest-projects-field.tsx'

interface GuestProjectsDialogProps {
  open: boolean
  title: string
  description?: string
  confirmLabel: string
  projects: readonly Project[]
  /** The ids of the projects that the person can see now. */
  saved: readonly string[]
  /** Returns the saved ids, from the server if the cached ones are out of date. */
  readSaved: () => Promise<readonly string[]>
  onOpenChange: (open: boolean) => void
  /** Saves the selected projects, and closes the dialog. The dialog shows the error if the promise rejects. */
  onConfirm: (selected: readonly string[]) => Promise<void>
}

/** Selects the projects that a guest can see. At least one is required, because the workspace would otherwise look empty to the guest. */
export const GuestProjectsDialog = ({ open, onOpenChange, ...props }: GuestProjectsDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent>
      <ProjectsForm {...props} onCancel={() => onOpenChange(false)} />
    </DialogContent>
  </Dialog>
)

interface ProjectsFormProps extends Omit<GuestProjectsDialogProps, 'open' | 'onOpenChange'> {
  onCancel: () => void
}

/** Mounts each time the dialog opens, so that it starts with the saved projects. */
function ProjectsForm({
  title,
  description,
  confirmLabel,
  projects,
  saved,
  readSaved,
  onConfirm,
  onCancel,
}: ProjectsFormProps) {
  const { t } = useT('settings')
  const id = useId()
  const { isRunning, run } = useSingleChange()
  const { draft: selected, edit, save } = useMergedDraft(saved, mergeSet)
  const confirm = () =>
    run(
      () => save(onConfirm, readSaved),
      t(($) => $.members.toast_role_failed),
    )
  return (
    <DialogForm
      title={title}
      description={description}
      cancelLabel={t(($) => $.members.confirm_cancel)}
      submitLabel={confirmLabel}
      isBusy={isRunning}
      disabled={selected.length === 0}
      onCancel={onCancel}
      onSubmit={() => void confirm()}
    >
      <GuestProjectsField id={id} projects={projects} selected={selected} onChange={(next) => edit(() => next)} />
    </DialogForm>
  )
}
