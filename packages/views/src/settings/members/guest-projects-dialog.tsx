import { mergeSet } from '@quorvel/core/drafts/merge-edit.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { useId } from 'react'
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
      <DialogForm {...props} onCancel={() => onOpenChange(false)} />
    </DialogContent>
  </Dialog>
)

interface DialogFormProps extends Omit<GuestProjectsDialogProps, 'open' | 'onOpenChange'> {
  onCancel: () => void
}

/** Mounts each time the dialog opens, so that it starts with the saved projects. */
function DialogForm({
  title,
  description,
  confirmLabel,
  projects,
  saved,
  readSaved,
  onConfirm,
  onCancel,
}: DialogFormProps) {
  const { t } = useT('settings')
  const id = useId()
  const { isRunning, run } = useSingleChange()
  useIsBusy(isRunning)
  const { draft: selected, edit, save } = useMergedDraft(saved, mergeSet)
  const confirm = () =>
    run(
      () => save(onConfirm, readSaved),
      t(($) => $.members.toast_role_failed),
    )
  return (
    <>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        {description && <DialogDescription>{description}</DialogDescription>}
      </DialogHeader>
      <GuestProjectsField id={id} projects={projects} selected={selected} onChange={(next) => edit(() => next)} />
      <DialogFooter>
        <Button variant="outline" disabled={isRunning} onClick={onCancel}>
          {t(($) => $.members.confirm_cancel)}
        </Button>
        <Button disabled={selected.length === 0} loading={isRunning} onClick={() => void confirm()}>
          {confirmLabel}
        </Button>
      </DialogFooter>
    </>
  )
}
