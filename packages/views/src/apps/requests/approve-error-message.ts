import { ApiError } from '@quorvel/core/api/api-error.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'

/** The error text for a failed approval. `t` must belong to the namespace "settings". */
export function approveErrorMessage(error: unknown, t: Lookup): string {
  const status = error instanceof ApiError ? error.status : undefined
  if (status === 429) return t(($) => $.connected_apps.request.rate_limited)
  if (status === 403) return t(($) => $.connected_apps.request.withdrawn)
  if (/connect the account/i.test(messageOf(error))) return t(($) => $.connected_apps.request.not_connected)
  return t(($) => $.connected_apps.request.toast_failed)
}
