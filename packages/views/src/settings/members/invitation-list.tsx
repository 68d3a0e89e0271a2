/*
 * Shows a workspace's invitations with their role and dates and, for those who may manage them,
 * buttons to copy an invitation message or revoke the invitation. The parent owns the query and
 * the confirmation dialog. Revoking goes from the row through `ask` to the API, and then refreshes
 * the cached list. Copying needs no confirmation and changes nothing on the server.
 */
import { api } from '@quorvel/core/api/client.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import type { Invitation, Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useQueryClient, type UseQueryResult } from '@tanstack/react-query'
import { Copy, Mail, X } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsLoadFailure } from '../blocks/settings-load-failure.tsx'
import { formatCatalogDate } from '../catalog/format-catalog-date.ts'
import type { Confirmation } from './use-confirmation.tsx'
import { useRoleLabel } from './use-role-label.ts'

interface InvitationListProps {
  workspace: Workspace
  list: UseQueryResult<Invitation[]>
  /**
   * Without this, the rows show no buttons at all.
   */
  canManage: boolean
  ask: (question: Confirmation) => void
}

/** Lists the pending invitations. */
export function InvitationList({ workspace, list, canManage, ask }: InvitationListProps) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  const report = useReportedChange()
  const roleLabel = useRoleLabel()
  const { getShareableUrl } = useNavigationActions()
  // The id of the invitation that is being revoked. It disables the buttons of that row, while the
  // others stay usable.
  const [busyId, setBusyId] = useState<string>()
  const { data: invitations, error, refetch } = list

  // Looks at the data before the error, so that a failed refetch doesn't replace rows that are
  // already there. During the first load, `error` is null and nothing is rendered.
  if (!invitations)
    return (
      error && <SettingsLoadFailure text={t(($) => $.members.invitations_load_failed)} onRetry={() => void refetch()} />
    )
  if (invitations.length === 0)
    return <p className="mt-5 text-muted-foreground">{t(($) => $.members.no_invitations)}</p>

  const handleCopyInvitation = ({ id, role, invitee_email: email = '', inviter_name, inviter_email }: Invitation) => {
    // The inviter is chosen with `||`, so that an empty name also falls through to the email
    // address, and from there to a general wording.
    const text = t(($) => $.members.copy_invitation_message, {
      inviter: inviter_name || inviter_email || t(($) => $.members.inviter_fallback),
      workspace: workspace.name,
      role: roleLabel(role).label,
      email,
      url: getShareableUrl(paths.invite(id)),
    })
    // The copy starts without waiting for anything else, because browsers may refuse clipboard
    // access when it is no longer part of the click.
    return toastCopied(
      copyText(text),
      t(($) => $.members.toast_invitation_copied),
      t(($) => $.members.toast_invitation_copy_failed),
    )
  }
  // Runs only after the confirmation. The row is busy from here until the request has finished,
  // whether it succeeded or was reported as failed.
  const handleRevokeInvitation = async (id: string) => {
    setBusyId(id)
    const isDone = await report(
      () => api.revokeInvitation(workspace.id, id),
      t(($) => $.members.toast_invitation_revoke_failed),
    )
    // After a failure, the list isn't refreshed and no success message appears, so the invitation
    // stays and can be revoked again.
    if (isDone) {
      // No row is removed by hand. The list changes when the query under this key delivers new
      // data, so the key must match the one that the parent's `list` uses.
      refresh(cache, workspaceKeys.invitations(workspace.id))
      toast.success(t(($) => $.members.toast_invitation_revoked))
    }
    setBusyId(undefined)
  }
  const askToRevoke = ({ id, invitee_email: email = '' }: Invitation) =>
    ask({
      title: t(($) => $.members.revoke_invitation_title),
      description: t(($) => $.members.revoke_invitation_description, { email }),
      destructive: true,
      actionLabel: t(($) => $.members.revoke_invitation_confirm),
      // Nothing is revoked until the confirmation calls this. It holds on to the id, so it
      // concerns the same invitation even if the list changes while the question is open.
      run: () => handleRevokeInvitation(id),
    })
  return (
    <SettingsCard>
      {invitations.map((invitation) => (
        <InvitationRow
          key={invitation.id}
          invitation={invitation}
          canManage={canManage}
          isBusy={busyId === invitation.id}
          onCopy={() => void handleCopyInvitation(invitation)}
          onRevoke={() => askToRevoke(invitation)}
        />
      ))}
    </SettingsCard>
  )
}

interface InvitationRowProps {
  invitation: Invitation
  canManage: boolean
  isBusy: boolean
  onCopy: () => void
  onRevoke: () => void
}

function InvitationRow({ invitation, canManage, isBusy, onCopy, onRevoke }: InvitationRowProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  // `useRoleLabel` is a hook that returns a lookup function, so this call has to stay at the top
  // level of the component.
  const { label } = useRoleLabel()(invitation.role)
  // A missing email address becomes an empty text for the row and the button label. The dates need
  // no such default, as `formatCatalogDate` returns an empty text for missing or invalid ones.
  const { invitee_email: email = '', created_at, expires_at } = invitation
  return (
    <div className="flex h-16 items-center gap-3 pr-3 pl-4">
      <Mail size={16} className="flex-none text-muted-foreground" />
      <div className="min-w-0 flex-1">
        <div className="truncate font-medium">{email}</div>
        <div className="truncate text-caption text-muted-foreground">
          {t(($) => $.members.invitation_meta, {
            sent: formatCatalogDate(created_at, locale),
            expires: formatCatalogDate(expires_at, locale),
          })}
        </div>
      </div>
      <span className="flex-none text-caption text-muted-foreground">{label}</span>
      {canManage && (
        <div className="flex flex-none items-center">
          <IconButton label={t(($) => $.members.copy_invitation_tooltip)} disabled={isBusy} onClick={onCopy}>
            <Copy />
          </IconButton>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={t(($) => $.members.revoke_invitation_aria, { email })}
            disabled={isBusy}
            onClick={onRevoke}
          >
            <X />
          </Button>
        </div>
      )}
    </div>
  )
}
