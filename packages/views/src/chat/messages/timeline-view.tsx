import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { ChevronRight } from 'lucide-react'
import { useId, useState } from 'react'
import { COMMENT_CONTENT } from '../../issues/timeline/annotations/visible-text.ts'
import { RichContent } from '../../rich-content/rich-content.tsx'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { ItemRow, MiddleTextRow } from './item-row.tsx'
import { joinContents, splitTimeline } from './turn-timeline.ts'

type Phase = 'streaming' | 'settled'

/** An attribute of the elements with the agent's answer. "Copy reply" copies these, without the steps of the run. */
export const REPLY_TEXT = 'data-reply-text'
const replyText = { [REPLY_TEXT]: '' }

interface OuterProcessFoldProps {
  items: readonly TranscriptItem[]
  isStreaming: boolean
  attachments?: readonly FileAttachment[] | undefined
  phase?: Phase
  stepCount?: number
}

/** The steps of an agent's work. They are visible while the agent is working, and collapsed to one line after that. */
function OuterProcessFold({
  items,
  isStreaming,
  attachments,
  phase = 'settled',
  stepCount = items.length,
}: OuterProcessFoldProps) {
  const { t } = useT('chat')
  const id = useId()
  const [isOpen, setOpen] = useState(isStreaming)
  const [wasStreaming, setWasStreaming] = useState(isStreaming)
  if (wasStreaming !== isStreaming) {
    setWasStreaming(isStreaming)
    if (!isStreaming) setOpen(false)
  }
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? id : undefined}
        onClick={() => setOpen(!isOpen)}
        className="-ml-0.5 flex h-6 items-center gap-2 rounded-sm pr-1 text-label font-normal text-muted-foreground hover:text-foreground"
      >
        <ChevronRight
          size={14}
          aria-hidden
          className={cn('flex-none motion-safe:transition-transform', isOpen && 'rotate-90')}
        />
        {t(($) => $.message_list.process_steps, { count: stepCount })}
      </button>
      {isOpen && (
        <div
          id={id}
          className={cn(
            'mt-1 border-l-2 pl-2 motion-safe:transition-colors motion-safe:duration-600',
            isStreaming ? 'border-brand' : 'border-surface-border',
          )}
        >
          {items.map((item) =>
            item.type === 'text' ? (
              <MiddleTextRow key={item.seq} item={item} attachments={attachments} phase={phase} />
            ) : (
              <ItemRow key={item.seq} item={item} />
            ),
          )}
        </div>
      )}
    </div>
  )
}

interface TimelineViewProps {
  items: TranscriptItem[]
  isStreaming?: boolean
  attachments?: readonly FileAttachment[] | undefined
  phase?: Phase
  /** The stored text of the reply. It replaces the text from the transcript. */
  settledContent?: string | undefined
  /** The id of the stored reply. Only set if the user can annotate it. */
  sourceId?: string | undefined
}

/**
 * Shows an agent's steps and its reply. When a live reply is stored, both stay mounted, so that diagrams and embedded
 * pages keep their state.
 */
export function TimelineView({
  items,
  isStreaming = false,
  attachments,
  phase = 'settled',
  settledContent,
  sourceId,
}: TimelineViewProps) {
  const { preface, middle, final } = splitTimeline(items)
  const hasAnswer = phase === 'settled' && Boolean(settledContent)
  const steps = hasAnswer ? [...preface, ...middle] : middle
  const answer = hasAnswer ? (settledContent ?? '') : joinContents(final)
  const shared = { attachments, phase, density: 'compact' } as const
  return (
    <div className="flex flex-col gap-2">
      {!hasAnswer && preface.length > 0 && (
        <div key="preface" {...replyText}>
          <RichContent content={joinContents(preface)} {...shared} />
        </div>
      )}
      {steps.length > 0 && (
        <OuterProcessFold
          key="process"
          items={steps}
          isStreaming={!hasAnswer && isStreaming}
          attachments={attachments}
          phase={phase}
          stepCount={middle.length}
        />
      )}
      {answer !== '' && (
        <div
          key="answer"
          {...replyText}
          // Gets the focus when a note on the reply closes. Letters typed after that then go to the message field.
          {...(hasAnswer && sourceId && { [COMMENT_CONTENT]: sourceId, tabIndex: -1 })}
          className="outline-none"
        >
          <RichContent content={answer} {...shared} />
        </div>
      )}
    </div>
  )
}
