import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useUpdateRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/alert-dialog.tsx'
import { Field, FieldDescription } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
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
export function RenameMachineDialog({ open, onOpenChange, wsId, runtimeId, currentName }: RenameMachineDialogProps) {
  const { t } = useT('runtimes')
  const report = useReportedChange()
  const { mutateAsync: update, isPending } = useUpdateRuntime(wsId)
  const field = useRef<HTMLInputElement>(null)
  const { draft, edit } = useMergedDraft(currentName)
  const [wasOpen, setWasOpen] = useState(open)
  if (wasOpen !== open) {
    setWasOpen(open)
    edit(() => currentName)
  }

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
    <AlertDialog open={open} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <AlertDialogContent
        className="data-[size=default]:sm:max-w-110"
        initialFocus={field}
        onClick={(event) => event.stopPropagation()}
      >
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.machine.rename_dialog.title)}</AlertDialogTitle>
          <AlertDialogDescription>{t(($) => $.machine.rename_dialog.description)}</AlertDialogDescription>
        </AlertDialogHeader>
        <Field>
          <Input
            ref={field}
            maxLength={100}
            aria-label={t(($) => $.machine.rename_dialog.title)}
            placeholder={t(($) => $.machine.rename_dialog.placeholder)}
            value={draft}
            onChange={({ target }) => edit(() => target.value)}
            onKeyDown={(event) => {
              if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
              event.preventDefault()
              if (!isPending) void save()
            }}
          />
          <FieldDescription>{t(($) => $.machine.rename_dialog.hint)}</FieldDescription>
        </Field>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isPending}>{t(($) => $.machine.rename_dialog.cancel)}</AlertDialogCancel>
          <AlertDialogAction loading={isPending} onClick={() => void save()}>
            {isPending ? t(($) => $.machine.rename_dialog.saving) : t(($) => $.machine.rename_dialog.save)}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
