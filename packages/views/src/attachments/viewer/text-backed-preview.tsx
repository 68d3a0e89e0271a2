import { PreviewTooLargeError, PreviewUnsupportedError } from '@quorvel/core/api/endpoints/attachments.ts'
import { structuredFormat } from '@quorvel/core/attachments/preview-kind.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, type ReactNode } from 'react'
import { attachmentTextOptions } from '../../editor/attachments/attachment-queries.ts'
import type { PreviewState } from './preview-state.ts'
import { PreviewLoading, UnsupportedFallback, usePreviewStage } from './stage-parts.tsx'
import { parseStructured, type StructuredParseResult } from './structured-data.ts'

/** Loads a file's text and passes it to `children`. Shows an error if that fails. */
export function TextBackedPreview({ children }: { children: (text: string) => ReactNode }) {
  const { t } = useT('editor')
  const { attachmentId, workspaceId } = usePreviewStage().state
  const { data, error } = useQuery(attachmentTextOptions(attachmentId, workspaceId))
  if (data) return children(data.text)
  if (!error) return <PreviewLoading />
  if (error instanceof PreviewTooLargeError)
    return <UnsupportedFallback message={t(($) => $.attachment.preview_too_large)} />
  if (error instanceof PreviewUnsupportedError)
    return <UnsupportedFallback message={t(($) => $.attachment.preview_unsupported)} />
  return <UnsupportedFallback message={t(($) => $.attachment.preview_failed)} />
}

/**
 * Returns the parsed values of a structured file, or undefined while its text is loading. The text is only fetched
 * once, because `TextBackedPreview` uses the same query.
 */
export function useStructuredParse(
  { attachmentId, workspaceId, contentType, filename }: PreviewState,
  enabled: boolean,
): StructuredParseResult | undefined {
  const options = attachmentTextOptions(attachmentId, workspaceId)
  const { data } = useQuery({ ...options, enabled: enabled && Boolean(attachmentId) })
  return useMemo(() => {
    const format = structuredFormat(contentType, filename)
    return enabled && data && format ? parseStructured(data.text, format) : undefined
  }, [enabled, data, contentType, filename])
}
