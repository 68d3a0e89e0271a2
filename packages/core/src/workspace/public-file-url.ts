import { api } from '../api/client.ts'

/** The full URL of a file. Servers return a path for files that they store themselves. */
export function resolvePublicFileUrlWithBase(rawUrl: string | null | undefined, baseUrl: string): string | null {
  if (!rawUrl) return null
  return rawUrl.startsWith('/') ? baseUrl.replace(/\/+$/, '') + rawUrl : rawUrl
}

export const resolvePublicFileUrl = (rawUrl: string | null | undefined): string | null =>
  rawUrl?.startsWith('/') ? resolvePublicFileUrlWithBase(rawUrl, api.getBaseUrl()) : rawUrl || null
