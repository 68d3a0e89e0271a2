import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { CreatePanelData } from '../create-issue-data.ts'
import { useSourceContextFailureMessage } from './use-source-context-failure-message.ts'

/**
 * Explains why the server refused a sub-issue from a comment. Resolves to null for every other failure, and for other issues. If the source
 * has changed, it waits for the new preview, so that the next attempt can succeed.
 */
export function useSourceContextRefusal(data: CreatePanelData): (error: unknown) => Promise<string | null> {
  const { t } = useT('issues')
  const failureMessage = useSourceContextFailureMessage()
  return async (error) => {
    if (data.anchor_comment_id === undefined) return null
    switch (errorCode(error)) {
      case 'source_context_changed':
      case 'anchor_comment_deleted':
      case 'source_issue_deleted':
        await data.source_context_refetch?.()
        return failureMessage(error) ?? t(($) => $.source_context.error_source_changed)
      case 'source_context_quick_create_unsupported':
        return t(($) => $.source_context.error_agent_unsupported)
      case 'source_context_server_unsupported':
        return t(($) => $.source_context.error_server_unsupported)
      case 'source_context_too_large':
        return failureMessage(error) ?? t(($) => $.source_context.error_too_large)
      default:
        return null
    }
  }
}
