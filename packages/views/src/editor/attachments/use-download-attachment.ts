import { api } from '@quorvel/core/api/client.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { useCallback, useRef, useState } from 'react'
import { toast } from 'sonner'
import { desktopAPI } from '../../platform/desktop-bridge.ts'
import type { MetadataSource } from './attachment-queries.ts'
import { attachmentDownloadPath } from './attachment-url.ts'
import { absolutizeAPIPath, capabilityExpiresAt } from './media-addresses.ts'

/** Lets the browser download the file, so that it isn't loaded into the page's memory. */
function startBrowserDownload(address: string): void {
  const link = document.createElement('a')
  Object.assign(link, { href: absolutizeAPIPath(address), download: '', rel: 'noopener' })
  document.body.append(link)
  link.click()
  link.remove()
}

export type DownloadAttachment = (attachmentId: string, workspaceId?: string) => Promise<void>

/** Returns a function that downloads a file. It never rejects, but shows errors to the user. */
export function useDownloadAttachment(source: MetadataSource = 'workspace'): DownloadAttachment {
  const { t } = useT('editor')
  const latest = useLatest({ t, slug: useWorkspaceSlug() })
  return useCallback(
    async (id, workspaceId) => {
      const { slug, t: translate } = latest.current
      try {
        // A new URL is requested for each download, because URLs expire.
        const file =
          source === 'markdown-link'
            ? await api.getAttachmentForDownload(id)
            : await api.getAttachment(id, workspaceId ? { workspaceId } : {})
        const { attachment_download_url: forced, download_url: shown = '' } = file
        const bridge = desktopAPI()
        if (bridge?.downloadURL) {
          const target = resolvePublicFileUrl(forced || shown)
          if (!target) throw new Error('The server gave no address')
          await bridge.downloadURL(target)
        } else if (forced) startBrowserDownload(forced)
        else if (capabilityExpiresAt(shown) !== undefined) startBrowserDownload(shown)
        else if (slug) startBrowserDownload(`${attachmentDownloadPath(id)}?workspace_slug=${encodeURIComponent(slug)}`)
        else throw new Error('No workspace to download from')
      } catch {
        toast.error(translate(($) => $.attachment.download_failed))
      }
    },
    [source, latest],
  )
}

/** Manages the state of a download button. While `downloading` is true, further clicks are ignored. */
export function useAttachmentDownloadState(onDownload: () => unknown, attachmentKey = '') {
  /** A ref, so that a second click is also ignored before the next render. */
  const running = useRef(new Set<string>())
  const [downloadingKeys, setDownloadingKeys] = useState<readonly string[]>([])
  const handleDownload = async () => {
    if (running.current.has(attachmentKey)) return
    running.current.add(attachmentKey)
    const end = () => {
      running.current.delete(attachmentKey)
      setDownloadingKeys((keys) => keys.filter((key) => key !== attachmentKey))
    }
    try {
      const result = onDownload()
      if (!(result instanceof Promise)) return
      setDownloadingKeys((keys) => [...keys, attachmentKey])
      await result
    } finally {
      end()
    }
  }
  return { downloading: downloadingKeys.includes(attachmentKey), handleDownload }
}
