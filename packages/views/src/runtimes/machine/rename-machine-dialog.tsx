import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useUpdateRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldDescription } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { toast } from 'sonner'
import { DialogForm } from '../../modals/dialog-form.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'

interface RenameMachineDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  wsId: string
  /** Id of one of the machine's runtimes, which the rename request needs. */
  runtimeId: string
  currentName: string
}

/** Renames a machine for all users. An empty name restores the machine's own name. */
export function RenameMachineDialog({ open, ...props }: RenameMachineDialogProps) {
  return (
    <Dialog open={open} onOpenChange={props.onOpenChange}>
      <DialogContent>
        <RenameForm {...props} />
      </DialogContent>
    </Dialog>
  )
}

function RenameForm({ onOpenChange, wsId, runtimeId, currentName }: Omit<RenameMachineDialogProps, 'open'>) {
  const { t } = useT('runtimes')
  const report = useReportedChange()
  const { mutateAsync: update, isPending } = useUpdateRuntime(wsId)
  const { draft, edit } = useMergedDraft(currentName)

  async function save() {
    const name = draft.trim()
    const isDone = await report(
      () => update({ runtimeId, patch: { custom_name: name, apply_to_machine: true } }),
      t(($) => $.machine.rename_dialog.toast_failed),
    )
    if (!isDone) return
    toast.success(
      name ? t(($) => $.machine.rename_dialog.toast_saved) : t(($) => $.machine.rename_dialog.toast_cleared),
    )
    onOpenChange(false)
  }

  return (
    <DialogForm
      title={t(($) => $.machine.rename_dialog.title)}
      description={t(($) => $.machine.rename_dialog.description)}
      cancelLabel={t(($) => $.machine.rename_dialog.cancel)}
      submitLabel={isPending ? t(($) => $.machine.rename_dialog.saving) : t(($) => $.machine.rename_dialog.save)}
      isBusy={isPending}
      onCancel={() => onOpenChange(false)}
      onSubmit={() => void save()}
    >
      <Field>
        <Input
          maxLength={100}
          aria-label={t(($) => $.machine.rename_dialog.title)}
          placeholder={t(($) => $.machine.rename_dialog.placeholder)}
          value={draft}
          onValueChange={(next) => edit(() => next)}
        />
        <FieldDescription>{t(($) => $.machine.rename_dialog.hint)}</FieldDescription>
      </Field>
    </DialogForm>
  )
}
