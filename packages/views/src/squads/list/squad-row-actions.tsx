/*
 * Provides the menu of a squad's row, with one entry that opens the squad in a new tab and one
 * that starts archiving. Choosing to archive only opens a confirmation; the request is sent from
 * there.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Archive, ExternalLink } from 'lucide-react'
import { useState } from 'react'
import { CollectionRowMenu } from '../../layout/collection-list/collection-row-menu.tsx'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { ArchiveSquadDialog } from './archive-squad-dialog.tsx'

export function SquadRowActions({ squad }: { squad: Squad }) {
  const { t } = useT('squads')
  const { t: ofCommon } = useT('common')
  const paths = useWorkspacePaths()
  const navigate = useIntentNavigate()
  // Held here and not in the menu, because the dialog is rendered beside the menu and must outlast
  // its closing. The dialog is mounted only while this is true, so each opening starts with fresh
  // state, and the dialog's own change callback sets it back to false.
  const [isArchiveOpen, setArchiveOpen] = useState(false)
  return (
    <>
      <CollectionRowMenu label={t(($) => $.page.row_menu)} contentClassName="w-auto">
        <DropdownMenuItem onClick={() => navigate(paths.squadDetail(squad.id), 'foreground-tab', squad.name)}>
          <ExternalLink />
          {ofCommon(($) => $.navigation.open_in_new_tab)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={() => setArchiveOpen(true)}>
          <Archive />
          {t(($) => $.page.archive_action)}
        </DropdownMenuItem>
      </CollectionRowMenu>
      {isArchiveOpen && <ArchiveSquadDialog open squad={squad} onOpenChange={setArchiveOpen} />}
    </>
  )
}
