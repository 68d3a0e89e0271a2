/*
 * Draws one invitation as a list item with the workspace, who invited and in which role, and the
 * buttons to decline or join. It keeps no state and sends nothing itself, so the parent can lock
 * several rows while one answer is under way.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Invitation } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { WorkspaceAvatar } from '../workspace/workspace-avatar.tsx'

interface InvitationRowProps {
  invitation: Invitation
  /** Highlights the invitation, because the user opened the page from its link. */
  highlighted: boolean
  /**
   * Gives the join button the filled style. Separate from highlighted, because rows can be primary
   * when none is highlighted.
   */
  primary: boolean
  /**
   * Blocks both buttons, whereas joining and declining change the wording of one. A row can thus
   * be locked while another row is busy.
   */
  disabled: boolean
  joining: boolean
  declining: boolean
  onAccept: () => void
  onDecline: () => void
}

export function InvitationRow({
  invitation: { workspace_name, inviter_name, inviter_email, role },
  highlighted,
  primary,
  disabled,
  joining,
  declining,
  onAccept,
  onDecline,
}: InvitationRowProps) {
  const { t } = useT('invite')
  // Uses || so that an empty name gets the fallback too, not just a missing one.
  const name = workspace_name || t(($) => $.list.workspace_fallback)
  // The name wins over the email address, and a generic wording covers the case that both are
  // missing.
  const inviter = inviter_name || inviter_email || t(($) => $.list.inviter_fallback)
  // Roles other than admin are worded as member. When the row is not highlighted, undefined leaves
  // aria-current out entirely.
  return (
    <li
      aria-current={highlighted || undefined}
      className={cn(
        'flex flex-wrap items-center gap-3 rounded-card border p-3',
        highlighted ? 'border-brand/40 bg-brand-wash' : 'border-surface-border',
      )}
    >
      <WorkspaceAvatar name={name} avatarUrl={null} size="lg" radius="md" />
      <span className="min-w-40 flex-1">
        <span className="block truncate text-label">{name}</span>
        <span className="block text-caption wrap-anywhere text-muted-foreground">
          {role === 'admin'
            ? t(($) => $.list.invited_admin, { inviter })
            : t(($) => $.list.invited_member, { inviter })}
        </span>
      </span>
      <span className="flex gap-1.5">
        <Button variant="ghost" size="sm" disabled={disabled} aria-busy={declining} onClick={onDecline}>
          {declining ? t(($) => $.list.declining) : t(($) => $.list.decline)}
        </Button>
        <Button
          variant={primary ? 'default' : 'outline'}
          size="sm"
          disabled={disabled}
          aria-busy={joining}
          onClick={onAccept}
        >
          {joining ? t(($) => $.list.joining) : t(($) => $.list.accept)}
        </Button>
      </span>
    </li>
  )
}
