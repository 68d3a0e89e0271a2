/*
 * Displays the payload of a webhook request as one line that expands to formatted JSON.
 * `WebhookPayloadSlot` loads a run and passes its payload to `WebhookPayloadPreview`, which gets
 * the event, time, content type and text from `readEnvelope`. Nothing about the payload's shape is
 * assumed, so missing details are left out or replaced by a general label.
 */
import { autopilotRunOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { isRecord, recordOf } from '@quorvel/core/lib/is-record.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronRight, Webhook } from 'lucide-react'
import { useId, useMemo, useState } from 'react'
import { CopyableText } from './copyable-text.tsx'

/**
 * Drops anything that isn't text, so an object in one of these fields never reaches React, which
 * can't render it.
 */
const textIn = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined)

/**
 * Returns the parts of a webhook's payload, which the server wraps in an envelope. Payloads in any other format
 * are returned unchanged.
 */
export function readEnvelope(payload: unknown) {
  const envelope = recordOf(payload)
  const request = isRecord(envelope['request']) ? envelope['request'] : {}
  // With an envelope, only its `eventPayload` becomes the text. If that is missing or null, the
  // whole payload is used: `{ a: 1 }` is shown as it is. `JSON.stringify` returns undefined for
  // undefined, hence the empty string at the end.
  return {
    event: textIn(envelope['event']),
    receivedAt: textIn(request['receivedAt']),
    contentType: textIn(request['contentType']),
    text: JSON.stringify(envelope['eventPayload'] ?? payload, null, 2) ?? '',
  }
}

interface WebhookPayloadPreviewProps {
  payload: unknown
  /**
   * Read only when the component is mounted. Changing it later doesn't open or close the preview.
   */
  defaultOpen?: boolean
}

/** Shows the payload of a webhook request, collapsed to one line. */
export function WebhookPayloadPreview({ payload, defaultOpen = false }: WebhookPayloadPreviewProps) {
  const { t } = useT('autopilots')
  const contentId = useId()
  const [isOpen, setOpen] = useState(defaultOpen)
  // Memoized so that opening and closing doesn't format the payload again.
  const { event, receivedAt, contentType, text } = useMemo(() => readEnvelope(payload), [payload])
  return (
    <div className="min-w-0 text-caption">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? contentId : undefined}
        onClick={() => setOpen(!isOpen)}
        className="flex h-7 w-full min-w-0 items-center gap-2 rounded-sm px-1.5 text-muted-foreground hover:bg-surface-hover"
      >
        <Webhook size={14} aria-hidden className="flex-none" />
        <span className="flex-none">{t(($) => $.webhook_payload.label)}</span>
        <span className={cn('truncate', event && 'font-mono text-foreground')}>
          {event || t(($) => $.webhook_payload.unknown_event)}
        </span>
        {receivedAt && <span className="ml-auto flex-none tabular-nums">{receivedAt}</span>}
        <ChevronRight
          size={14}
          aria-hidden
          className={cn(
            'flex-none transition-[rotate] motion-reduce:transition-none',
            !receivedAt && 'ml-auto',
            isOpen && 'rotate-90',
          )}
        />
      </button>
      {isOpen && (
        <div id={contentId} className="pt-1.5">
          <CopyableText
            label={
              contentType
                ? t(($) => $.webhook_payload.content_type, { type: contentType })
                : t(($) => $.webhook_payload.payload)
            }
            value={text}
          />
        </div>
      )}
    </div>
  )
}

interface WebhookPayloadSlotProps {
  autopilotId: string
  runId: string
}

/** Shows the payload that has started a run, in the header of its transcript. */
export function WebhookPayloadSlot({ autopilotId, runId }: WebhookPayloadSlotProps) {
  const { data: run, isPending } = useQuery(autopilotRunOptions(useWorkspaceId(), autopilotId, runId))
  // Pending ends on failure too. `run` is then undefined and nothing is shown.
  if (isPending) return <Skeleton className="h-7 w-full" />
  const payload = run?.trigger_payload
  // Compares explicitly, because a payload such as 0, false or "" is still worth showing.
  return payload !== undefined && payload !== null && <WebhookPayloadPreview payload={payload} />
}
