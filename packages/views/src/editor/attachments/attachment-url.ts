import type { FileAttachment } from '@quorvel/core/types/comment.ts'

const needsEncoding = /%(?![A-Za-z0-9]{2})|[^A-Za-z0-9@!#$&'()*+,\-./:;=?_~%]+/g

/** A link's address as Markdown parsers write it: an address may be stored encoded and linked as it was typed, or the other way round. */
export const normalizeDestination = (address: string): string =>
  address.replace(needsEncoding, (part) => encodeURI(part.toWellFormed()).replaceAll('[', '%5B').replaceAll(']', '%5D'))

export const withoutQuery = (address: string) => address.replace(/[?#][^]*$/, '')

/** Whether an address in a text names the file with this address. A signature that has changed since doesn't count. */
export function matchesAttachmentURL(embeddedURL: string, attachmentURL: string): boolean {
  if (!embeddedURL || !attachmentURL) return false
  if (normalizeDestination(embeddedURL) === normalizeDestination(attachmentURL)) return true
  const embedded = withoutQuery(embeddedURL)
  return embedded !== '' && normalizeDestination(embedded) === normalizeDestination(withoutQuery(attachmentURL))
}

/** The site-relative address of an attachment, which never expires. */
export const attachmentDownloadPath = (id: string): string => `/api/attachments/${encodeURIComponent(id)}/download`

/** Every address under which a text can name a file. */
export const addressesOf = ({ id, url, download_url, markdown_url }: FileAttachment): string[] =>
  [markdown_url, url, download_url, id && attachmentDownloadPath(id)].filter((address) => address !== undefined)

export const matchAttachmentByURL = (url: string, attachments: readonly FileAttachment[]): FileAttachment | undefined =>
  url ? attachments.find((file) => addressesOf(file).some((address) => matchesAttachmentURL(url, address))) : undefined
