/*
 * Builds the line below a reply, with the time it took, the time of day and a button that copies
 * it. The footer works out from the message and its transcript whether there is anything to copy,
 * while the copied content is taken from the rendered elements that the timeline has marked as
 * reply text. The caption is exported separately, so it can also be used without a footer, for
 * example for a failed run.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import type { RefObject } from 'react'
import { useCopyWithToast } from '../../platform/use-copy-with-toast.ts'
import { copyElements } from '../../rich-content/copy-rendered-text.ts'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { hasReplyText } from './message-text.ts'
import { formatMessageTime } from './message-time.ts'
import { REPLY_TEXT } from './timeline-view.tsx'
import type { TransformContent } from './turn-timeline.ts'

/**
 * Copies what is on the page, not `message.content`, so text that is only in the transcript is
 * included and the steps of the run are left out. The ref is read on click, so the parent must
 * have attached it to the reply's element by then.
 */
function MessageCopyButton({ reply }: { reply: RefObject<Element | null> }) {
  const { t } = useT('chat')
  const { copied, copy } = useCopyWithToast(
    t(($) => $.message_list.copied_toast),
    t(($) => $.message_list.copy_failed_toast),
  )
  return (
    <IconButton
      size="icon-xs"
      label={t(($) => $.message_list.copy_action)}
      onClick={() => void copy(copyElements(reply.current!.querySelectorAll(`[${REPLY_TEXT}]`)))}
    >
      <CopyCheckIcon copied={copied} />
    </IconButton>
  )
}

interface ElapsedCaptionProps {
  variant: 'replied' | 'finished' | 'failed'
  elapsedMs: number
  timeLabel?: string | undefined
  className?: string
}

const captionClass = 'text-caption text-faint-foreground tabular-nums'

/**
 * `formatDuration` takes seconds, so 42,000 ms is passed on as 42.
 */
const formatElapsedMs = (elapsedMs: number) => formatDuration(elapsedMs / 1000, '<1s')

/** Shows how long a reply took, and when it was finished. */
function ElapsedCaption({ variant, elapsedMs, timeLabel, className }: ElapsedCaptionProps) {
  const { t } = useT('chat')
  const elapsed = formatElapsedMs(elapsedMs)
  // These are functions so that only the text of the chosen variant is looked up.
  const texts = {
    replied: () => t(($) => $.message_list.replied_in, { elapsed }),
    finished: () => t(($) => $.message_list.finished_in, { elapsed }),
    failed: () => t(($) => $.message_list.failed_after, { elapsed }),
  }
  return (
    <span className={cn(captionClass, className)}>
      {texts[variant]()}
      {timeLabel && ` · ${timeLabel}`}
    </span>
  )
}

/** Shows when a reply was finished and, if known, how long it took. */
export function TurnCaption({
  variant,
  elapsedMs,
  createdAt,
}: Pick<ElapsedCaptionProps, 'variant'> & { elapsedMs: number | null | undefined; createdAt: string | undefined }) {
  const locale = useLocale()
  const timeLabel = createdAt ? formatMessageTime(createdAt, locale) : ''
  // The type is checked instead of the truthiness, because 0 is a valid duration and must still be
  // shown. Both null and undefined mean that the duration is unknown, which leaves only the time
  // of day.
  if (typeof elapsedMs === 'number')
    return <ElapsedCaption variant={variant} elapsedMs={elapsedMs} timeLabel={timeLabel} />
  return timeLabel && <span className={captionClass}>{timeLabel}</span>
}

interface MessageFooterProps {
  /** The element that shows the reply. */
  reply: RefObject<Element | null>
  message: ChatMessage
  timeline: TranscriptItem[]
  isPending: boolean
  transformContent?: TransformContent | undefined
}

export function MessageFooter({ reply, message, timeline, isPending, transformContent }: MessageFooterProps) {
  const isNoResponse = message.message_kind === 'no_response'
  // Nothing can be copied while the run is pending, if the agent gave no response, or if neither
  // the message nor its transcript has any text besides white space.
  const canCopy = !isPending && !isNoResponse && hasReplyText(message, timeline, transformContent)
  // If there is neither a caption nor a button, the element has no children, and `empty:hidden`
  // removes its margin and minimum height as well.
  return (
    <div className="mt-1 flex min-h-(--button-height-xs) items-center gap-1 empty:hidden">
      <TurnCaption
        variant={isNoResponse ? 'finished' : 'replied'}
        elapsedMs={message.elapsed_ms}
        createdAt={message.created_at}
      />
      {canCopy && <MessageCopyButton reply={reply} />}
    </div>
  )
}
