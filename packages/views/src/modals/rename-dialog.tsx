import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { DialogForm } from './dialog-form.tsx'
import type { ModalProps } from './modal-props.ts'

interface RenameDialogProps extends Omit<ModalProps, 'data'> {
  /** The current name. The field shows it until something is typed. */
  seed: string
  title: string
  label: string
  placeholder: string
  maxLength?: number
  submit: string
  /** The button's label while saving. */
  saving: string
  required: string
  disabled: boolean
  /** Saves the name and resolves to whether that succeeded. Reports failures itself. */
  onRename: (name: string) => Promise<boolean>
}

/** A dialog to rename something. It stays open with the typed name until saving succeeds. */
export function RenameDialog({
  open,
  onClose,
  onOpenChangeComplete,
  seed,
  title,
  label,
  placeholder,
  maxLength,
  submit,
  saving,
  required,
  disabled,
  onRename,
}: RenameDialogProps) {
  const { t } = useT('modals')
  const { draft, edit } = useMergedDraft(seed)
  const [isSaving, setSaving] = useState(false)
  const field = useRef<HTMLInputElement>(null)

  const rename = async () => {
    const name = draft.trim()
    if (name === '') toast.error(required)
    else if (name === seed.trim()) onClose()
    else {
      setSaving(true)
      const isSaved = await onRename(name)
      setSaving(false)
      if (isSaved) onClose()
    }
  }
  return (
    <Dialog
      open={open}
      isBusy={isSaving}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
    >
      <DialogContent initialFocus={field}>
        <DialogForm
          title={title}
          cancelLabel={t(($) => $.common.cancel)}
          submitLabel={isSaving ? saving : submit}
          isBusy={isSaving}
          disabled={disabled}
          onCancel={onClose}
          onSubmit={() => void rename()}
        >
          <Input
            ref={field}
            aria-label={label}
            placeholder={placeholder}
            maxLength={maxLength}
            value={draft}
            onValueChange={(next) => edit(() => next)}
          />
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
