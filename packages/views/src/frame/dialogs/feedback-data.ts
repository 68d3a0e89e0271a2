import { isRecord } from '@quorvel/core/lib/is-record.ts'

const FEEDBACK_KIND_SET: ReadonlySet<unknown> = new Set(['bug', 'idea', 'question'])

interface FeedbackContext {
  kind: 'desktop_route_error'
  trigger: string
  error: { name: string; message: string; stack?: string }
}

/** Whether a value describes the error of a page that could not be shown. */
export function isFeedbackContext(value: unknown): value is FeedbackContext {
  if (!isRecord(value) || value['kind'] !== 'desktop_route_error' || typeof value['trigger'] !== 'string') return false
  const { error } = value
  if (!isRecord(error)) return false
  const { name, message, stack } = error
  return typeof name === 'string' && typeof message === 'string' && (stack === undefined || typeof stack === 'string')
}

/** Reads the data with which the dialog was opened, and drops invalid values. */
export function readFeedbackData(data: Readonly<Record<string, unknown>> = {}) {
  const { kind, context, initialMessage } = data
  return {
    initialMessage: typeof initialMessage === 'string' ? initialMessage : undefined,
    about: {
      ...(typeof kind === 'string' && FEEDBACK_KIND_SET.has(kind) && { kind }),
      ...(isFeedbackContext(context) && { context }),
    },
  }
}

/** Adds an incoming text below an unsent draft, unless the draft contains it already. */
export function composeFeedbackInitialMessage(draftMessage: string, incomingInitialMessage = ''): string {
  const incoming = incomingInitialMessage.trim()
  if (incoming === '' || draftMessage.trim().includes(incoming)) return draftMessage
  if (draftMessage.trim() === '') return incomingInitialMessage
  return `${draftMessage}\n\n---\n\n${incomingInitialMessage}`
}
