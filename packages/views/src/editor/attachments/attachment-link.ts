import { api } from '@quorvel/core/api/client.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { attachmentReferenceUrls, matchesAttachmentURL } from './attachment-url.ts'
import {
  attachmentIdFromDownloadURL,
  attachmentIdFromLocalUploadURL,
  attachmentIdFromStorageURL,
} from './media-addresses.ts'

export interface AttachmentLinkContext {
  appOrigin: string
  /** The URL under which the server publishes its files. */
  attachmentPublicUrl: string
  cdnDomain: string
  /** The files of the text that contains the link. */
  attachments: readonly FileAttachment[]
}

const originOf = (address: string) => (URL.canParse(address) ? new URL(address).origin : undefined)

/** Whether a link belongs to this server. */
export function isOwnOrigin(href: string, { appOrigin, attachmentPublicUrl }: AttachmentLinkContext): boolean {
  if (/^\/(?!\/)/.test(href)) return true
  if (!URL.canParse(href)) return false
  const { username, password, origin } = new URL(href)
  return (
    !username &&
    !password &&
    [appOrigin, api.getBaseUrl(), attachmentPublicUrl].some((base) => originOf(base) === origin)
  )
}

/** Returns the id of the attachment to which a link leads, if it belongs to this server. */
export function resolveAttachmentLinkId(href: string, context: AttachmentLinkContext): string | undefined {
  if (!href) return undefined
  const own = attachmentIdFromDownloadURL(href) ?? attachmentIdFromLocalUploadURL(href)
  if (own && isOwnOrigin(href, context)) return own
  return (
    attachmentIdFromStorageURL(href, context.cdnDomain) ??
    context.attachments.find((file) =>
      attachmentReferenceUrls(file).some((address) => matchesAttachmentURL(href, address)),
    )?.id
  )
}
