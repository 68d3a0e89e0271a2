import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { canWriteAutopilot } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { ExternalLink, Pause, Play, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { CollectionRowMenu } from '../../layout/collection-list/collection-row-menu.tsx'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { DeleteAutopilotsDialog } from './delete-autopilots-dialog.tsx'
import { useSetStatus } from './use-set-status.ts'

/** The menu with the actions of a row, opened by its button or a right-click. */
export function AutopilotRowActions({ row }: { row: Autopilot }) {
  const { t } = useT('autopilots')
  const { t: ofCommon } = useT('common')
  const navigate = useIntentNavigate()
  const paths = useWorkspacePaths()
  const setStatus = useSetStatus()
  const [isDeleteOpen, setDeleteOpen] = useState(false)
  if (!canWriteAutopilot(row)) return null
  return (
    <>
      <CollectionRowMenu label={t(($) => $.actions.row_menu)} contentClassName="w-auto">
        <DropdownMenuItem onClick={() => navigate(paths.autopilotDetail(row.id), 'foreground-tab', row.title)}>
          <ExternalLink />
          {ofCommon(($) => $.navigation.open_in_new_tab)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        {row.status === 'active' && (
          <DropdownMenuItem onClick={() => void setStatus([row], 'paused')}>
            <Pause />
            {t(($) => $.actions.pause)}
          </DropdownMenuItem>
        )}
        {row.status === 'paused' && (
          <DropdownMenuItem onClick={() => void setStatus([row], 'active')}>
            <Play />
            {t(($) => $.actions.resume)}
          </DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={() => setDeleteOpen(true)}>
          <Trash2 />
          {t(($) => $.actions.delete)}
        </DropdownMenuItem>
      </CollectionRowMenu>
      <DeleteAutopilotsDialog rows={[row]} open={isDeleteOpen} onOpenChange={setDeleteOpen} />
    </>
  )
}
