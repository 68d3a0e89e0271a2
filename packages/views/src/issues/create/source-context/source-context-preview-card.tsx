import type { SourceContextPreview } from '@quorvel/core/api/endpoints/comments.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@quorvel/ui/components/collapsible.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { ChevronRight, RotateCw, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import type { CreatePanelData } from '../create-issue-data.ts'
import { isDeletedSourceError, useSourceContextFailureMessage } from './use-source-context-failure-message.ts'

const SourceContextContent = lazyComponent(async () => ({
  default: (await import('../../timeline/source-context/source-context-content.tsx')).SourceContextContent,
}))

interface SourceContextPreviewCardProps {
  preview: SourceContextPreview | undefined
  loading: boolean
  failed: boolean
  error: unknown
  onRetry?: () => void
  /** Sizes the expanded card as a fraction of its parent's height. The parent must have a fixed height. */
  constrainToParent?: boolean
  expanded?: boolean
  onExpandedChange?: (isExpanded: boolean) => void
  className?: string
}

/** Shows the discussion that a new sub-issue will keep as its source. */
export function SourceContextPreviewCard({
  preview,
  loading,
  failed,
  error,
  onRetry,
  constrainToParent = false,
  expanded,
  onExpandedChange,
  className,
}: SourceContextPreviewCardProps) {
  const { t } = useT('issues')
  const failureMessage = useSourceContextFailureMessage()
  const [ownExpanded, setOwnExpanded] = useState(false)
  const isExpanded = expanded ?? ownExpanded

  if (loading)
    return (
      <div role="status" className={cn(rowClass, className)}>
        <Spinner />
        {t(($) => $.source_context.preview_loading)}
      </div>
    )
  if (failed || !preview)
    return (
      <div role="alert" className={cn(rowClass, className)}>
        <TriangleAlert size={14} className="flex-none text-warning" />
        <span className="min-w-0 flex-1">{failureMessage(error) ?? t(($) => $.source_context.preview_failed)}</span>
        {onRetry && !isDeletedSourceError(error) && (
          <Button variant="outline" size="xs" onClick={onRetry}>
            <RotateCw />
            {t(($) => $.source_context.refresh)}
          </Button>
        )}
      </div>
    )

  const { source_issue: issue, comment_thread: comments, anchor_comment_id: anchorId } = preview
  const author = comments.find(({ id }) => id === anchorId)?.author?.name
  return (
    <Collapsible
      open={isExpanded}
      onOpenChange={(isOpen) => {
        setOwnExpanded(isOpen)
        onExpandedChange?.(isOpen)
      }}
      className={cn(
        'flex flex-none flex-col overflow-hidden rounded-md border border-border',
        constrainToParent && isExpanded && 'h-[53%]',
        className,
      )}
    >
      <CollapsibleTrigger className="focus-inset flex min-h-8 w-full flex-none items-center gap-1.5 px-2.5 py-1.5 text-left text-caption text-muted-foreground hover:bg-accent">
        <ChevronRight
          size={14}
          className={cn(
            'flex-none transition-transform duration-150 motion-reduce:transition-none',
            isExpanded && 'rotate-90',
          )}
        />
        <span className="truncate">
          {t(($) => $.source_context.preview_summary, { identifier: issue.identifier, count: comments.length })}
          {author && ` · ${author}`}
        </span>
      </CollapsibleTrigger>
      <CollapsibleContent className={cn('border-t border-border', constrainToParent && 'min-h-0 flex-1')}>
        <div className={cn('overflow-y-auto p-3', constrainToParent ? 'h-full' : 'max-h-72')}>
          <SourceContextContent sourceIssue={issue} comments={comments} anchorCommentId={anchorId} />
        </div>
      </CollapsibleContent>
    </Collapsible>
  )
}

const rowClass = 'flex min-h-8 flex-none items-center gap-2 rounded-md border border-border px-2.5 py-1.5 text-caption'

/** The card of the panel that shows it, or nothing for an issue without a source. */
export function PanelSourceContext({ data }: { data: CreatePanelData }) {
  if (data.anchor_comment_id === undefined) return null
  return (
    <SourceContextPreviewCard
      preview={data.source_context_preview}
      loading={data.source_context_loading === true}
      failed={data.source_context_failed === true}
      error={data.source_context_error}
      onRetry={() => void data.source_context_refetch?.()}
      constrainToParent
      className="mx-5 mb-3"
      expanded={data.source_context_expanded === true}
      {...(data.source_context_on_expanded_change && {
        onExpandedChange: data.source_context_on_expanded_change,
      })}
    />
  )
}
