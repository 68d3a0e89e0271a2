/*
 * Holds back the confirmation until the typed text equals the workspace name. The dialog deletes
 * nothing itself: it calls `onConfirm`, and its parent reports progress through `loading` and
 * controls `open`. The typed text is local to `FormContent`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { useId, useState } from 'react'
import { DialogForm } from '../../modals/dialog-form.tsx'

interface DeleteWorkspaceDialogProps {
  workspaceName: string
  /**
   * While true, the form is busy, the field is read-only and the submit button says that the
   * deletion is running.
   */
  loading?: boolean
  open: boolean
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
}

/** Deletes a workspace after the user has typed its exact name. */
export function DeleteWorkspaceDialog({
  workspaceName,
  loading = false,
  open,
  onOpenChange,
  onConfirm,
}: DeleteWorkspaceDialogProps) {
  // The name serves as the key of the form, so a different workspace starts with an empty field
  // instead of the text typed for the previous one.
  return (
    <Dialog open={open} isChanged={false} onOpenChange={onOpenChange}>
      <DialogContent>
        <FormContent key={workspaceName} {...{ workspaceName, loading, onOpenChange, onConfirm }} />
      </DialogContent>
    </Dialog>
  )
}

/**
 * Takes the props without `open`. They can be `Required` because the dialog has already filled in
 * the default for `loading`.
 */
function FormContent({
  workspaceName,
  loading,
  onOpenChange,
  onConfirm,
}: Omit<Required<DeleteWorkspaceDialogProps>, 'open'>) {
  const { t } = useT('settings')
  const id = useId()
  // Compared with the name exactly, without trimming or ignoring case: for "Home", neither "home"
  // nor "Home " enables the button. Autocorrection and automatic capitals are turned off in the
  // field, since they could alter a correctly typed name.
  const [typed, setTyped] = useState('')
  return (
    <DialogForm
      title={t(($) => $.delete_workspace_dialog.title)}
      description={t(($) => $.delete_workspace_dialog.description)}
      cancelLabel={t(($) => $.delete_workspace_dialog.cancel)}
      submitLabel={loading ? t(($) => $.delete_workspace_dialog.deleting) : t(($) => $.delete_workspace_dialog.confirm)}
      isBusy={loading}
      disabled={typed !== workspaceName}
      destructive
      onCancel={() => onOpenChange(false)}
      onSubmit={onConfirm}
    >
      <div className="grid gap-2">
        <Label htmlFor={id} className="block font-normal wrap-anywhere">
          {t(($) => $.delete_workspace_dialog.type_to_confirm_prefix)}{' '}
          <code className="font-mono font-medium whitespace-pre-wrap select-text">{workspaceName}</code>{' '}
          {t(($) => $.delete_workspace_dialog.type_to_confirm_suffix)}
        </Label>
        <Input
          id={id}
          value={typed}
          placeholder={workspaceName}
          readOnly={loading}
          autoComplete="off"
          autoCorrect="off"
          autoCapitalize="off"
          spellCheck={false}
          onValueChange={setTyped}
        />
      </div>
    </DialogForm>
  )
}
