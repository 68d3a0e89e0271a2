/*
 * Renders a failed run as a translated reason, the original error behind a toggle, the steps taken
 * before the failure and a caption. The toggle is left out if the error is blank, and the steps if
 * there are none. The only state is whether the error is expanded.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ChevronRight, TriangleAlert } from 'lucide-react'
import { useId, useState } from 'react'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { redactSecrets } from '../../runs/transcript/redact-secrets.ts'
import { failureTextKey } from './failure-reason.ts'
import { TurnCaption } from './message-footer.tsx'
import { TimelineView } from './timeline-view.tsx'

interface FailureBubbleProps {
  /**
   * Needn't be a known reason. `failureTextKey` first looks for the exact reason, then for the
   * part before the dot, and finally uses a general text. An unlisted `agent_error.example` is
   * thus shown with the text of `agent_error`.
   */
  reason: string
  /** The original error message of the agent's program. */
  rawError: string
  /**
   * The steps up to the failure. They stay visible, so that the work done so far isn't lost with
   * the reply.
   */
  timeline: TranscriptItem[]
  elapsedMs: number | null | undefined
  createdAt?: string | undefined
}

/** Shown instead of a reply if the agent's run has failed. */
export function FailureBubble({ reason, rawError, timeline, elapsedMs, createdAt }: FailureBubbleProps) {
  const { t } = useT('chat')
  // Connects the button with the error text. The button refers to it only while expanded, because
  // the element doesn't exist otherwise.
  const id = useId()
  const [isOpen, setOpen] = useState(false)
  return (
    <div className="flex flex-col items-start gap-1.5">
      <div className="flex items-start gap-2 text-body text-destructive">
        <TriangleAlert size={16} aria-hidden className="mt-0.5 flex-none" />
        {t(($) => $.message_list.failure[failureTextKey(reason)])}
      </div>
      {rawError.trim() !== '' && (
        <div className="w-full min-w-0">
          <button
            type="button"
            aria-expanded={isOpen}
            aria-controls={isOpen ? id : undefined}
            onClick={() => setOpen(!isOpen)}
            className="flex h-6 items-center gap-2 rounded-sm text-label font-normal text-muted-foreground hover:text-foreground"
          >
            <ChevronRight
              size={14}
              aria-hidden
              className={cn('flex-none motion-safe:transition-transform', isOpen && 'rotate-90')}
            />
            {t(($) => $.message_list.show_details)}
          </button>
          {isOpen && (
            <pre
              id={id}
              className="mt-1 max-h-60 overflow-y-auto rounded-sm bg-surface-sunken px-2.5 py-2 font-code text-caption wrap-anywhere whitespace-pre-wrap text-muted-foreground"
            >
              {redactSecrets(rawError)}
            </pre>
          )}
        </div>
      )}
      {timeline.length > 0 && (
        <div className="w-full min-w-0">
          <TimelineView items={timeline} />
        </div>
      )}
      <TurnCaption variant="failed" elapsedMs={elapsedMs} createdAt={createdAt} />
    </div>
  )
}
