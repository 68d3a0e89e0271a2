import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { HoverCard, HoverCardContent } from '@quorvel/ui/components/hover-card.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { harmlessAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { Copy, ExternalLink } from 'lucide-react'
import { useAppOrigin } from '../../navigation/app-origin.ts'
import { openLink } from '../../navigation/open-link.ts'
import { toastCopied } from '../../platform/toast-copied.ts'
import { useOpenAttachmentLink } from '../attachments/use-open-attachment-link.ts'
import { truncateUrl } from './truncate-url.ts'
import type { LinkHover } from './use-link-hover.ts'

/** Shows a link's URL, with buttons to copy and open it. */
export function LinkHoverCard({ visible, href, anchorEl, cardRef, onCardEnter, onCardLeave }: LinkHover) {
  const { t } = useT('editor')
  const slug = useWorkspaceSlug()
  const appOrigin = useAppOrigin()
  const attachmentLinks = useOpenAttachmentLink()
  const copy = () =>
    toastCopied(
      copyText(harmlessAddress(href)),
      t(($) => $.link_hover.link_copied),
      t(($) => $.link_hover.copy_failed),
    )
  return (
    <>
      {anchorEl && (
        <HoverCard open={visible}>
          <HoverCardContent
            ref={cardRef}
            anchor={anchorEl}
            align="start"
            alignOffset={0}
            className="flex w-auto items-center gap-1 rounded-menu p-1 pl-2.5"
            onMouseEnter={onCardEnter}
            onMouseLeave={onCardLeave}
            {...{ [OVERLAY_OWNER]: anchorEl.closest(`[${OVERLAY_OWNER}]`)?.getAttribute(OVERLAY_OWNER) }}
          >
            <span title={href} className="mr-1 truncate text-muted-foreground">
              {truncateUrl(href)}
            </span>
            <IconButton label={t(($) => $.link_hover.copy_link)} onClick={() => void copy()}>
              <Copy size={16} />
            </IconButton>
            <IconButton
              label={t(($) => $.link_hover.open_link)}
              onClick={() => {
                if (!attachmentLinks.open(href)) openLink(href, slug, appOrigin)
              }}
            >
              <ExternalLink size={16} />
            </IconButton>
          </HoverCardContent>
        </HoverCard>
      )}
      {attachmentLinks.modal}
    </>
  )
}
