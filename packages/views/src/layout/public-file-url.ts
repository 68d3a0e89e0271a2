import { api } from '@quorvel/core/api/client.ts'

// placeholder: the same for any base address, beside the workspaces' data
/** Where a stored picture can be loaded from: an address that begins with a slash lies on the server. */
export const resolvePublicFileUrl = (address: string | null | undefined): string | null =>
  address?.startsWith('/') ? api.getBaseUrl().replace(/\/+$/, '') + address : address || null
