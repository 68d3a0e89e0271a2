import { api } from '@quorvel/core/api/client.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { attachmentDownloadPath } from './attachment-url.ts'

/** A dummy base for parsing relative URLs. */
const SOME_ORIGIN = 'http://site.invalid'
const parse = (address: string): URL | undefined =>
  URL.canParse(address, SOME_ORIGIN) ? new URL(address, SOME_ORIGIN) : undefined

const decode = (segment: string | undefined): string | undefined => {
  try {
    return segment && decodeURIComponent(segment)
  } catch {
    return undefined
  }
}

const isWebAddress = (address: string): boolean => /^https?:/i.test(address)
const uuid = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi
const lastUuid = (text: string): string | undefined => text.match(uuid)?.at(-1)

export const isObjectURL = (address: string): boolean => /^blob:/i.test(address)

/** Returns the attachment's id from `/api/attachments/<id>/download`, on any host. */
export const attachmentIdFromDownloadURL = (address: string): string | undefined =>
  decode(/^\/api\/attachments\/([^/]+)\/download$/.exec(parse(address)?.pathname ?? '')?.[1])

/** Returns the attachment's id from the old URL format `/uploads/workspaces/<workspace>/…<id>…`. */
export const attachmentIdFromLocalUploadURL = (address: string): string | undefined =>
  lastUuid(/^\/uploads\/workspaces\/[^/]+\/(.+)$/.exec(parse(address)?.pathname ?? '')?.[1] ?? '')

export const normalizeHost = (host: string): string => host.trim().toLowerCase().replace(/\.$/, '')

const isOnCdn = (address: string, cdnDomain: string): boolean => {
  const host = normalizeHost(cdnDomain)
  return host !== '' && isWebAddress(address) && URL.canParse(address) && normalizeHost(new URL(address).host) === host
}

/** Returns the attachment's id from a storage URL, because stored files are named after it. */
export const attachmentIdFromStorageURL = (address: string, cdnDomain: string): string | undefined =>
  isOnCdn(address, cdnDomain) ? lastUuid(new URL(address).pathname) : undefined

const signatureParameters = ['Signature', 'X-Amz-Signature', 'Key-Pair-Id', 'Expires', 'X-Amz-Expires']

export const hasExpiringSignatureQuery = (query: URLSearchParams): boolean =>
  signatureParameters.some((name) => query.has(name))

/** Whether the URL is on the CDN and never expires. */
export const storageURLMatchesCdnDomain = (address: string, cdnDomain: string): boolean =>
  isOnCdn(address, cdnDomain) && !hasExpiringSignatureQuery(new URL(address).searchParams)

/** Returns when a signed URL expires, in milliseconds. Undefined for unsigned URLs. */
export function capabilityExpiresAt(address: string): number | undefined {
  const { pathname, searchParams } = parse(address) ?? {}
  if (!pathname || !/^\/api\/attachments\/[^/]+\/signed-download$/.test(pathname)) return undefined
  const seconds = Number(searchParams?.get('exp') || 0)
  return searchParams?.get('sig') && Number.isFinite(seconds) && seconds > 0 ? seconds * 1000 : undefined
}

const withBase = (path: string) => api.getBaseUrl().replace(/\/+$/, '') + path

/**
 * Returns an absolute URL that elements of the page can load, because the page may have been loaded from another
 * origin than the server's.
 */
export const absolutizeMediaURL = (address: string): string => (address.startsWith('/') ? withBase(address) : address)

export const absolutizeAPIPath = (address: string): string => (/^\/(?!\/)/.test(address) ? withBase(address) : address)

export function resolveLegacyLocalMediaURL(address: string): string {
  const id = attachmentIdFromLocalUploadURL(address)
  return id ? absolutizeAPIPath(attachmentDownloadPath(id)) : address
}

/** Whether the URL has the page's own origin, so that it needs no token or cross-site cookies. */
export function isSameOriginHTTPURL(address: string): boolean {
  if (typeof window === 'undefined' || !URL.canParse(address, window.location.href)) return false
  const { protocol, origin } = new URL(address, window.location.href)
  return /^https?:$/.test(protocol) && origin === window.location.origin
}

/** Whether the URL is absolute and not the permanent one, which requires a session. */
export const isSignedAddress = (address: string | undefined): address is string =>
  address !== undefined && isWebAddress(address) && attachmentIdFromDownloadURL(address) === undefined

const presigned = new RegExp(`[?&](?:${signatureParameters.join('|')})=`, 'i')

type AddressedFile = Pick<FileAttachment, 'id' | 'url' | 'download_url' | 'markdown_url'>

/** Returns the URL from which a text loads one of its files. */
export function pickInlineMediaURL(
  { id, url, download_url = '', markdown_url }: AddressedFile,
  fallback: string,
  cdnDomain: string,
  cdnSigned: boolean,
): string {
  if (isWebAddress(download_url) && presigned.test(download_url)) return download_url
  if (attachmentIdFromLocalUploadURL(url)) return attachmentDownloadPath(id)
  if (!cdnSigned && storageURLMatchesCdnDomain(url, cdnDomain)) return url
  return markdown_url || url || fallback
}
