import { api } from '../api/client.ts'

/** An address that the page can load. Servers store those of their own files as paths. */
export function resolvePublicFileUrlWithBase(rawUrl: string | null | undefined, baseUrl: string): string | null {
  if (!rawUrl) return null
  return rawUrl.startsWith('/') ? baseUrl.replace(/\/+$/, '') + rawUrl : rawUrl
}

export const resolvePublicFileUrl = (rawUrl: string | null | undefined): string | null =>
  rawUrl?.startsWith('/') ? resolvePublicFileUrlWithBase(rawUrl, api.getBaseUrl()) : rawUrl || null
