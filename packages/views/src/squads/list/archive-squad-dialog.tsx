import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useArchiveSquad } from '@quorvel/core/squads/squad-queries.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { toast } from 'sonner'

interface ArchiveSquadDialogProps {
  squad: Squad
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Confirms and archives a squad. Stays open if the request fails. */
export function ArchiveSquadDialog({ squad, open, onOpenChange }: ArchiveSquadDialogProps) {
  const { t } = useT('squads')
  const failureText = useFailureText()
  const { mutateAsync: archive, isPending } = useArchiveSquad()
  const confirm = async () => {
    try {
      await archive(squad.id)
      onOpenChange(false)
      toast.success(t(($) => $.archive_dialog.success))
    } catch (error) {
      toast.error(failureText(error, String(error)))
    }
  }
  return (
    <AlertDialog open={open} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <ConfirmContent
        title={t(($) => $.archive_dialog.title)}
        description={t(($) => $.archive_dialog.description, { name: squad.name })}
        cancelLabel={t(($) => $.archive_dialog.cancel)}
        confirmLabel={isPending ? t(($) => $.archive_dialog.archiving) : t(($) => $.archive_dialog.confirm)}
        destructive
        busy={isPending}
        onConfirm={() => void confirm()}
      />
    </AlertDialog>
  )
}
