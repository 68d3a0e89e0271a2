import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { useId, useState } from 'react'

interface DeleteWorkspaceDialogProps {
  workspaceName: string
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
  return (
    <Dialog open={open} isBusy={loading} isChanged={false} onOpenChange={onOpenChange}>
      <DialogContent>
        <FormContent key={workspaceName} {...{ workspaceName, loading, onOpenChange, onConfirm }} />
      </DialogContent>
    </Dialog>
  )
}

function FormContent({
  workspaceName,
  loading,
  onOpenChange,
  onConfirm,
}: Omit<Required<DeleteWorkspaceDialogProps>, 'open'>) {
  const { t } = useT('settings')
  const id = useId()
  const [typed, setTyped] = useState('')
  const isReady = typed === workspaceName && !loading
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t(($) => $.delete_workspace_dialog.title)}</DialogTitle>
        <DialogDescription>{t(($) => $.delete_workspace_dialog.description)}</DialogDescription>
      </DialogHeader>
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
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
            event.preventDefault()
            if (isReady) onConfirm()
          }}
        />
      </div>
      <DialogFooter>
        <Button variant="outline" disabled={loading} onClick={() => onOpenChange(false)}>
          {t(($) => $.delete_workspace_dialog.cancel)}
        </Button>
        <Button variant="destructive" loading={loading} disabled={typed !== workspaceName} onClick={onConfirm}>
          {loading ? t(($) => $.delete_workspace_dialog.deleting) : t(($) => $.delete_workspace_dialog.confirm)}
        </Button>
      </DialogFooter>
    </>
  )
}
