/*
 * Reduces either kind of preview source to one flat state. A record supplies its own type, size
 * and workspace. A bare URL has none of these, so they stay empty, undefined or 0, and the id is
 * looked up in the URL itself.
 */
import { getPreviewKind, type PreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import {
  attachmentIdFromDownloadURL,
  attachmentIdFromLocalUploadURL,
} from '../../editor/attachments/media-addresses.ts'
import type { PreviewSource } from './preview-source.ts'

/** Information about the file that the viewer shows. */
export interface PreviewState {
  filename: string
  contentType: string
  mediaUrl: string
  attachmentId: string | undefined
  /** The id of the file's workspace. Only set if it may differ from the current one. */
  workspaceId: string | undefined
  sizeBytes: number
  kind: PreviewKind | undefined
}

export function derivePreviewState(source: PreviewSource): PreviewState {
  if (source.kind === 'full') {
    const { id, filename, content_type = '', size_bytes = 0, workspace_id, ...addresses } = source.attachment
    // `||` also skips an empty address and moves on to the next one, where `??` would stop at the
    // empty string.
    const address = addresses.download_url || addresses.markdown_url || addresses.url
    return {
      filename,
      contentType: content_type,
      mediaUrl: resolvePublicFileUrl(address) ?? '',
      attachmentId: id || undefined,
      workspaceId: workspace_id || undefined,
      sizeBytes: size_bytes,
      kind: getPreviewKind(content_type, filename),
    }
  }
  const { url, filename, forceKind } = source
  // With no content type to go by, the kind depends on the filename alone unless the caller forces
  // one.
  return {
    filename,
    contentType: '',
    mediaUrl: resolvePublicFileUrl(url) ?? url,
    attachmentId: attachmentIdFromDownloadURL(url) ?? attachmentIdFromLocalUploadURL(url),
    workspaceId: undefined,
    sizeBytes: 0,
    kind: forceKind ?? getPreviewKind('', filename),
  }
}
