import type { FileAttachment } from '@quorvel/core/types/comment.ts'

const needsEncoding = /%(?![A-Za-z0-9]{2})|[^A-Za-z0-9@!#$&'()*+,\-./:;=?_~%]+/g

/**
 * Returns a link's URL as Markdown parsers write it. The same URL can be stored encoded in one place and unencoded in another.
 */
export const normalizeDestination = (address: string): string =>
  address.replace(needsEncoding, (part) => encodeURI(part.toWellFormed()).replaceAll('[', '%5B').replaceAll(']', '%5D'))

export const withoutQuery = (address: string) => address.replace(/[?#][^]*$/, '')

/** Whether a URL in a text refers to the file with this URL. Ignores the signature, which changes. */
export function matchesAttachmentURL(embeddedURL: string, attachmentURL: string): boolean {
  if (!embeddedURL || !attachmentURL) return false
  if (normalizeDestination(embeddedURL) === normalizeDestination(attachmentURL)) return true
  const embedded = withoutQuery(embeddedURL)
  return embedded !== '' && normalizeDestination(embedded) === normalizeDestination(withoutQuery(attachmentURL))
}

/** The relative URL of an attachment, which never expires. */
export const attachmentDownloadPath = (id: string): string => `/api/attachments/${encodeURIComponent(id)}/download`

/** Returns all URLs with which a text can refer to a file. */
export const attachmentReferenceUrls = ({ id, url, download_url, markdown_url }: FileAttachment): string[] =>
  [markdown_url, url, download_url, id && attachmentDownloadPath(id)].filter((address) => address !== undefined)

export const matchAttachmentByURL = (url: string, attachments: readonly FileAttachment[]): FileAttachment | undefined =>
  url
    ? attachments.find((file) => attachmentReferenceUrls(file).some((address) => matchesAttachmentURL(url, address)))
    : undefined
