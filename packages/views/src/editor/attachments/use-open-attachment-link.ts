import { api } from '@quorvel/core/api/client.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { useCallback, type ReactNode } from 'react'
import { toast } from 'sonner'
import { usePreviewSequence } from '../../attachments/viewer/preview-sequence-context.ts'
import { useAttachmentPreview } from '../../attachments/viewer/use-attachment-preview.tsx'
import { useAppOrigin } from '../../navigation/app-origin.ts'
import { appPathOf } from '../../navigation/open-link.ts'
import { useAttachmentDownloadResolver } from './attachment-download.tsx'
import { resolveAttachmentLinkId } from './attachment-link.ts'
import { useDownloadAttachment } from './use-download-attachment.ts'

export interface AttachmentLinkOpener {
  /** Returns the id of the attachment to which a link leads, if it belongs to this server. */
  resolve: (address: string) => string | undefined
  /** Returns false if the link is not an attachment. The caller must open it then. */
  open: (address: string) => boolean
  /** The caller must render this. */
  modal: ReactNode
}

const noFiles: readonly FileAttachment[] = []

/**
 * Returns the id from a link to an attachment's own page. That page would show the file in place of the application's pages, where
 * an HTML file could look like a part of the application and ask for a password.
 */
function attachmentIdOfPage(path = ''): string | undefined {
  const [, page, id] = segmentsOf(path)
  return page === 'attachments' && id ? decodeRouteParam(id) : undefined
}

/** Opens attachment links in the viewer. Pass `attachments` if the text provides its files only to its own children. */
export function useOpenAttachmentLink(attachments = noFiles): AttachmentLinkOpener {
  const { t } = useT('editor')
  const appOrigin = useAppOrigin()
  const slug = useWorkspaceSlug()
  const cdnDomain = useConfigStore((config) => config.cdnDomain)
  const attachmentPublicUrl = useConfigStore((config) => config.attachmentPublicUrl)
  const { resolveAttachment } = useAttachmentDownloadResolver()
  const sequence = usePreviewSequence()
  const { tryOpen, modal } = useAttachmentPreview()
  const download = useDownloadAttachment('markdown-link')

  const resolve = useCallback(
    (address: string) => {
      const around = resolveAttachment(address)
      const known = around ? [around, ...attachments] : attachments
      return (
        resolveAttachmentLinkId(address, { appOrigin, attachmentPublicUrl, cdnDomain, attachments: known }) ??
        attachmentIdOfPage(appPathOf(address, slug, appOrigin))
      )
    },
    [slug, appOrigin, attachmentPublicUrl, cdnDomain, attachments, resolveAttachment],
  )

  const openAlone = async (id: string) => {
    let attachment: FileAttachment
    try {
      attachment = await api.getAttachmentForDownload(id)
    } catch {
      toast.error(t(($) => $.attachment.download_failed))
      return
    }
    if (!attachment.id || !tryOpen({ kind: 'full', attachment })) await download(id)
  }
  const open = (address: string) => {
    const id = resolve(address)
    if (id === undefined) return false
    // The user has chosen this file, so the viewer must not skip it if it can't be shown.
    if (!sequence.openAt(id, { stayOnError: true })) void openAlone(id)
    return true
  }
  return { resolve, open, modal }
}
