/*
 * Asks for confirmation before a squad is archived, then sends the request and reports success;
 * whether the dialog is open is decided by the parent.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useArchiveSquad } from '@quorvel/core/squads/squad-queries.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'

interface ArchiveSquadDialogProps {
  squad: Squad
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Confirms and archives a squad. Stays open if the request fails. */
export function ArchiveSquadDialog({ squad, open, onOpenChange }: ArchiveSquadDialogProps) {
  const { t } = useT('squads')
  const { mutateAsync: archive } = useArchiveSquad()
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.archive_dialog.title)}
      description={t(($) => $.archive_dialog.description, { name: squad.name })}
      cancelLabel={t(($) => $.archive_dialog.cancel)}
      confirmLabel={t(($) => $.archive_dialog.confirm)}
      busyLabel={t(($) => $.archive_dialog.archiving)}
      destructive
      onConfirm={async () => {
        // Awaiting here matters twice: a rejection skips the success toast, and it passes on to
        // the confirm component, which can only react to a failure if this promise carries it.
        await archive(squad.id)
        toast.success(t(($) => $.archive_dialog.success))
      }}
    />
  )
}
