import { ApiError } from '@quorvel/core/api/api-error.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { useCallback } from 'react'

const MIB = 1024 * 1024
const LIMITS = { comment_count: 256, text_bytes: MIB, attachment_count: 100, attachment_bytes: 500 * MIB }

/** Whether the comment or its issue is gone, so that trying again is pointless. */
export const isDeletedSourceError = (error: unknown): boolean =>
  ['anchor_comment_deleted', 'source_issue_deleted'].includes(errorCode(error) ?? '')

/** Explains why the source of a sub-issue can't be captured. Null for other errors. */
export function useSourceContextFailureMessage(): (error: unknown) => string | null {
  const { t } = useT('issues')
  return useCallback(
    (error) => {
      const body = error instanceof ApiError && isRecord(error.body) ? error.body : {}
      const { code, limits } = body
      if (code === 'anchor_comment_deleted') return t(($) => $.source_context.preview_anchor_deleted)
      if (code === 'source_issue_deleted') return t(($) => $.source_context.preview_issue_deleted)
      if (code !== 'source_context_too_large' || !isRecord(limits)) return null

      const exceeded = (limit: keyof typeof LIMITS): number => {
        const { [limit]: value } = limits
        return typeof value === 'number' && value > LIMITS[limit] ? value : 0
      }
      const size = formatBytes
      const [comments, text, files, bytes] = [
        exceeded('comment_count'),
        exceeded('text_bytes'),
        exceeded('attachment_count'),
        exceeded('attachment_bytes'),
      ]
      const messages = [
        comments && t(($) => $.source_context.error_comment_limit, { count: comments }),
        text && t(($) => $.source_context.error_text_limit, { size: size(text) }),
        files && t(($) => $.source_context.error_attachment_count_limit, { count: files }),
        bytes && t(($) => $.source_context.error_attachment_size_limit, { size: size(bytes) }),
      ].filter(Boolean)
      return messages.join(' ') || t(($) => $.source_context.error_too_large)
    },
    [t],
  )
}
