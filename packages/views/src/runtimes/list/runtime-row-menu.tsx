/*
 * Renders the actions of one row and the dialogs they open. The list mounts it just for rows that
 * can be deleted, so the delete entry needs no further check here. A loaded profile decides the
 * rest: with one, the user can edit it and deletion removes the profile; without one, deletion
 * targets the runtime itself. The open state of the dialogs lives in this component, so they last
 * only as long as the row keeps its id.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { ExternalLink, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { CollectionRowMenu } from '../../layout/collection-list/collection-row-menu.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { DeleteRuntimeDialog } from '../access/delete-runtime-dialog.tsx'
import { DeleteRuntimeProfileDialog } from '../profiles/delete-runtime-profile-dialog.tsx'
import { RuntimeProfilesDialog } from '../profiles/runtime-profiles-dialog.tsx'
import type { RuntimeListRow } from './runtime-list.tsx'

/** The menu of a runtime's row, for users who may delete the runtime. */
export function RuntimeRowMenu({ row: { runtime, profile }, href }: { row: RuntimeListRow; href: string | null }) {
  const { t } = useT('runtimes')
  const { t: common } = useT('common')
  const ws = useWorkspaceId()
  const { openInNewTab } = useNavigationActions()
  // The edit dialog is mounted only while this is true, so each opening starts a new instance from
  // the current profile.
  const [isEditing, setEditing] = useState(false)
  // Shared by both delete dialogs, of which just one is rendered. That dialog stays mounted and is
  // driven by its open property.
  const [isDeleting, setDeleting] = useState(false)
  // The link is null for a pending runtime, and openInNewTab can be undefined, so the entry needs
  // both.
  const canOpen = href !== null && openInNewTab !== undefined
  return (
    <>
      <CollectionRowMenu label={t(($) => $.list.row_actions_aria)} contentClassName="w-60">
        {canOpen && (
          <>
            <DropdownMenuItem onClick={() => openInNewTab(href, runtime.name, { activate: true })}>
              <ExternalLink />
              {common(($) => $.navigation.open_in_new_tab)}
            </DropdownMenuItem>
            <DropdownMenuSeparator />
          </>
        )}
        {profile && (
          <DropdownMenuItem onClick={() => setEditing(true)}>
            <Pencil />
            {t(($) => $.list.edit_action)}
          </DropdownMenuItem>
        )}
        <DropdownMenuItem
          variant="destructive"
          title={t(($) => $.list.delete_permission_hint)}
          onClick={() => setDeleting(true)}
        >
          <Trash2 />
          {runtime.profile_id ? t(($) => $.list.delete_profile_action) : t(($) => $.list.delete_action)}
        </DropdownMenuItem>
      </CollectionRowMenu>
      {profile && isEditing && (
        <RuntimeProfilesDialog wsId={ws} intent="edit" initialProfile={profile} onClose={() => setEditing(false)} />
      )}
      {profile ? (
        <DeleteRuntimeProfileDialog
          open={isDeleting}
          onOpenChange={setDeleting}
          profile={profile}
          wsId={ws}
          onDeleted={() => setDeleting(false)}
        />
      ) : (
        <DeleteRuntimeDialog
          open={isDeleting}
          onOpenChange={setDeleting}
          runtime={runtime}
          wsId={ws}
          onDeleted={() => {
            // The dialog is closed here because the deletion itself doesn't change isDeleting.
            setDeleting(false)
            toast.success(t(($) => $.detail.toast_deleted))
          }}
        />
      )}
    </>
  )
}
