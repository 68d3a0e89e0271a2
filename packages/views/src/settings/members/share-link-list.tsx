import { api } from '@quorvel/core/api/client.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { ShareLink } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useQueryClient, type UseQueryResult } from '@tanstack/react-query'
import { Copy, Link, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import type { NavigationActions } from '../../navigation/navigation-adapter.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsLoadFailure } from '../blocks/settings-load-failure.tsx'
import { formatCatalogDate } from '../catalog/format-catalog-date.ts'
import { useRoleLabel } from './use-role-label.ts'

/** Returns the URL of a share link, which opens in a browser. */
export const buildShareLinkUrl = ({ getShareableUrl }: Pick<NavigationActions, 'getShareableUrl'>, code: string) =>
  getShareableUrl(`/join/${encodeURIComponent(code)}`)

export function ShareLinkList({ ws, list }: { ws: string; list: UseQueryResult<ShareLink[]> }) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  const report = useReportedChange()
  const navigation = useNavigationActions()
  const [busyId, setBusyId] = useState<string>()
  const { data: links, error, refetch } = list

  if (!links)
    return (
      error && <SettingsLoadFailure text={t(($) => $.members.share_links_load_failed)} onRetry={() => void refetch()} />
    )
  if (links.length === 0) return <p className="mt-5 text-muted-foreground">{t(($) => $.members.no_share_links)}</p>

  const handleCopyShareLink = (url: string) =>
    toastCopied(
      copyText(url),
      t(($) => $.members.toast_share_link_copied),
      t(($) => $.members.toast_share_link_copy_failed),
    )
  const handleRevokeShareLink = async (id: string) => {
    setBusyId(id)
    const isDone = await report(
      () => api.revokeShareLink(ws, id),
      t(($) => $.members.toast_share_link_revoke_failed),
    )
    if (isDone) {
      refresh(cache, workspaceKeys.shareLinks(ws))
      toast.success(t(($) => $.members.toast_share_link_revoked))
    }
    setBusyId(undefined)
  }
  return (
    <SettingsCard>
      {links.map((link) => {
        const url = buildShareLinkUrl(navigation, link.code)
        return (
          <ShareLinkRow
            key={link.id}
            link={link}
            url={url}
            isBusy={busyId === link.id}
            onCopy={() => void handleCopyShareLink(url)}
            onRevoke={() => void handleRevokeShareLink(link.id)}
          />
        )
      })}
    </SettingsCard>
  )
}

interface ShareLinkRowProps {
  link: ShareLink
  url: string
  isBusy: boolean
  onCopy: () => void
  onRevoke: () => void
}

function ShareLinkRow({ link, url, isBusy, onCopy, onRevoke }: ShareLinkRowProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  const { label } = useRoleLabel()(link.role)
  const { use_count: used, max_uses, expires_at } = link
  return (
    <div className="flex h-16 items-center gap-3 pr-3 pl-4">
      <Link size={16} className="flex-none text-muted-foreground" />
      <div className="min-w-0 flex-1">
        <div className="truncate">
          {t(($) => $.members.share_link_uses, { used, max: max_uses ?? '∞' })}
          {expires_at && (
            <>
              {' · '}
              {t(($) => $.members.share_link_expires, { date: formatCatalogDate(expires_at, locale) })}
            </>
          )}
        </div>
        <TruncatedTooltip content={url}>
          <div className="truncate font-mono text-caption text-muted-foreground">{url}</div>
        </TruncatedTooltip>
      </div>
      <span className="flex-none text-caption text-muted-foreground">{label}</span>
      <div className="flex flex-none items-center">
        <IconButton label={t(($) => $.members.share_link_copy_tooltip)} onClick={onCopy}>
          <Copy />
        </IconButton>
        <IconButton label={t(($) => $.members.share_link_revoke_tooltip)} disabled={isBusy} onClick={onRevoke}>
          <Trash2 />
        </IconButton>
      </div>
    </div>
  )
}
