/*
 * Shows in place of a failed preview what went wrong, with buttons to open the source and to copy
 * the error. The copied text is the same as the shown detail, including the line number if there
 * is one.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { CodeXml, TriangleAlert } from 'lucide-react'
import type { DynamicBlockError, DynamicBlockKind } from './dynamic-block-props.ts'

interface DynamicBlockErrorPanelProps {
  kind: DynamicBlockKind
  error: DynamicBlockError
  /**
   * The panel doesn't know the current view, so whoever renders it has to switch to the source.
   */
  onViewSource: () => void
}

export function DynamicBlockErrorPanel({ kind, error: { message, line }, onViewSource }: DynamicBlockErrorPanelProps) {
  const { t } = useT('editor')
  const { copied, copy } = useCopyFeedback()
  const detail = line ? t(($) => $.dynamic_block.error_at_line, { message, line }) : message
  return (
    <div role="alert" className="flex gap-3 p-4">
      <TriangleAlert size={16} className="mt-px flex-none text-destructive" />
      <div className="flex min-w-0 flex-col items-start gap-2">
        <p className="text-label font-medium">
          {kind === 'html' ? t(($) => $.dynamic_block.error_html) : t(($) => $.dynamic_block.error_mermaid)}
        </p>
        {detail && (
          <p className="max-h-48 overflow-auto font-mono text-caption wrap-anywhere whitespace-pre-wrap text-muted-foreground">
            {detail}
          </p>
        )}
        <div className="flex flex-wrap gap-2 pt-1">
          <Button variant="outline" size="sm" onClick={onViewSource}>
            <CodeXml size={14} />
            {t(($) => $.dynamic_block.view_source)}
          </Button>
          <Button variant="outline" size="sm" onClick={() => void copy(detail)}>
            <CopyCheckIcon copied={copied} />
            {t(($) => $.dynamic_block.copy_error)}
          </Button>
        </div>
      </div>
    </div>
  )
}
